#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "interchange/rtf/rtf_encoding.h"

namespace quorvex {

struct RtfToken {
  enum Kind { kEnd, kOpen, kClose, kWord, kCharacter, kIgnorable };

  Kind kind = kEnd;
  char16_t character = 0;
  /// The file spells the character so that it stands for nothing but itself.
  bool is_escaped = false;
  std::string word = {};  ///< without backslash and number
  int number = 0;
  bool has_number = false;

  bool Is(std::string_view control_word) const { return kind == kWord && word == control_word; }
  /// Whether the word turns something on, as "\b" and "\b1" do; "\b0" turns it off.
  bool TurnsOn() const { return !has_number || number != 0; }
};

/// Whether a group that begins with this word holds nothing that belongs to the text.
bool BeginsIgnoredGroup(std::string_view word);

/// Cuts RTF into braces, control words and characters, for transcripts and dictionaries alike. Line
/// ends mean nothing in it, and how a character is spelled makes no difference: "\'92", "\u8217?",
/// "\rquote", in the letters of whatever system.
class RtfScanner {
 public:
  explicit RtfScanner(std::string_view rtf, int code_page = RtfEncoding::kUsers);

  RtfToken Next();
  /// Takes the characters that follow as long as they are among these.
  std::string TakeWhile(std::string_view characters);

  std::size_t place() const { return place_; }
  std::string_view rest() const { return rtf_.substr(place_); }
  /// Whether the file has said how its letters are to be read.
  bool NamesItsLetters() const { return names_its_letters_; }

 private:
  struct Group {
    int stand_ins = 1;  ///< how many characters follow "\u937", for those who can't read it
    int code_page = RtfEncoding::kUsers;
    bool is_font_table = false;
  };

  /// The next character behind line ends; 0 at the end.
  char Peek();
  char Take();
  /// The same as TakeWhile, but a line end is no such character.
  std::string TakeAdjacent(std::string_view characters);
  std::string TakeNumber();
  RtfToken ReadWord();
  RtfToken ReadSymbol();
  RtfToken ReadUnicode(int number);
  void SkipGroup();
  RtfToken ReadByte(unsigned char byte, bool is_escaped);
  RtfToken ReadUtf8(unsigned char first);
  void FollowLetters(const RtfToken& token);
  const RtfEncoding& Encoding();

  std::string_view rtf_;
  std::size_t place_ = 0;
  bool is_utf8_;
  char16_t second_half_ = 0;  ///< of a character that takes two
  std::vector<Group> groups_;
  bool names_its_letters_ = false;
  int code_page_;  ///< of the whole file
  int font_ = 0;   ///< that is being defined
  int default_font_ = 0;
  std::map<int, int> code_pages_of_fonts_;
  std::map<int, RtfEncoding> encodings_;
  const RtfEncoding* encoding_ = nullptr;  ///< the last one that was asked for
  int encoding_number_ = -1;
};

}  // namespace quorvex
