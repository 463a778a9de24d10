#pragma once

#include <span>
#include <string_view>

namespace quorvex {

/// Words of one class, separated by blanks. UTF-8.
struct ClassedWords {
  int word_class;
  std::string_view words;
};

/// The word class that an ending suggests.
struct ClassedEnding {
  std::string_view ending;
  int word_class;
};

/// The small words that hold sentences together ("the", "of"), which the user's grammar data may
/// lack. Empty for languages without such a list.
std::span<const ClassedWords> FunctionWords(int language);
/// Endings that suggest a word class, the longest first.
std::span<const ClassedEnding> ClassedEndings(int language);

}  // namespace quorvex
