#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

struct RtfToken {
  enum Kind { kEnd, kOpen, kClose, kWord, kCharacter, kIgnorable };

  Kind kind = kEnd;
  char16_t character = 0;
  std::string word = {};  ///< without backslash and number
  int number = 0;
};

/// Cuts RTF into braces, control words and characters. Line ends mean nothing in it.
class RtfScanner {
 public:
  explicit RtfScanner(std::string_view rtf) : rtf_(rtf) {}

  RtfToken Next();
  /// Takes the characters that follow as long as they are among these.
  std::string TakeWhile(std::string_view characters);

  std::size_t place() const { return place_; }
  std::string_view rest() const { return rtf_.substr(place_); }

 private:
  /// 0 at the end.
  char Peek();
  char Take();
  /// The same as TakeWhile, but a line end is no such character.
  std::string TakeAdjacent(std::string_view characters);
  RtfToken ReadWord();
  RtfToken ReadSymbol();
  RtfToken ReadUnicode(int number);

  std::string_view rtf_;
  std::size_t place_ = 0;
  std::vector<int> stand_ins_{1};  ///< for each open group, how many characters follow "\u937"
};

}  // namespace quorvex
