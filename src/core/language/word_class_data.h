#pragma once

#include <span>
#include <string_view>

namespace quorvex {

/// Words of one class, separated by blanks. UTF-8.
struct ClassedWords {
  int word_class;
  std::string_view words;
};

/// A class that the ending of a word suggests.
struct ClassedEnding {
  std::string_view ending;
  int word_class;
};

/// The small words that hold sentences together, as user data may lack them. Empty for languages
/// without such a list.
std::span<const ClassedWords> FunctionWords(int language);
/// The longest ending comes first.
std::span<const ClassedEnding> ClassedEndings(int language);

}  // namespace quorvex
