#pragma once

#include <compare>
#include <stop_token>
#include <string>
#include <vector>

namespace quorvex {

/// The library's settings that name a dictionary.
struct DictionaryNames {
  std::string language;
  std::string dictionary;  ///< its file
  std::string dictionary_folder;
  std::string data_folder;

  auto operator<=>(const DictionaryNames&) const = default;
};

/// All words of a main dictionary, in the user's code page; words that it lacks letters for are
/// left out, and so are the rarer forms where a word has very many. The library itself doesn't give
/// them away, so its program is asked. Empty if there is none.
std::vector<std::string> ReadMasterWords(const DictionaryNames& names, std::stop_token stop = {});

}  // namespace quorvex
