#pragma once

#include <compare>
#include <stop_token>
#include <string>
#include <vector>

namespace quorvex {

/// The settings of the spelling library that say which dictionary it uses.
struct DictionaryNames {
  std::string language;
  std::string dictionary;  ///< the dictionary's file
  std::string dictionary_folder;
  std::string data_folder;

  auto operator<=>(const DictionaryNames&) const = default;
};

/// All words of a main dictionary, in the user's code page. Words with letters that the code page
/// lacks are left out, and so are the rarer forms where a word has very many. The library has no
/// call for this, so its command-line program is asked. Empty without that program.
std::vector<std::string> ReadMasterWords(const DictionaryNames& names, std::stop_token stop = {});

}  // namespace quorvex
