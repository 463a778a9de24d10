#pragma once

#include <string>
#include <vector>

namespace quorvex {

/// The library's settings that name a dictionary.
struct DictionaryNames {
  std::string language;
  std::string dictionary;  ///< its file
  std::string dictionary_folder;
  std::string data_folder;
};

/// All words of a main dictionary, in the user's code page; words that it lacks letters for are
/// left out. The library itself doesn't give them away, so its program is asked. Empty if there is
/// none.
std::vector<std::string> ReadMasterWords(const DictionaryNames& names);

}  // namespace quorvex
