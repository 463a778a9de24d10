#pragma once

#include <optional>
#include <string>
#include <string_view>

#include "interchange/other_systems/byte_cursor.h"

namespace quorvex {

// The files of two other systems, made from a transcript in RTF/CRE. Both know only ASCII.

/// `key_map` gives styles, by their numbers, a letter for their margins: 'e', 'o' or 's', as in
/// "12e13o".
std::string ExportPremierPower(std::string_view rtf, std::string_view key_map = {});
std::string ExportXec2001(std::string_view rtf);
/// Adds to `lost` the letters of such a text for which both have only "?", unless they are there.
void AddLostLetters(std::string_view rtf, std::u16string& lost);

/// RTF as those two systems read it, without line ends and without bytes beyond ASCII. It only
/// reads what our own export has just written, so it needs less than an RtfScanner.
class PrintableRtf {
 public:
  /// Groups that lie deeper are read as part of the one around them.
  static constexpr int kDeepestGroup = 100;

  struct ControlWord {
    std::string_view name;
    std::optional<int> number;
  };

  explicit PrintableRtf(std::string_view rtf);
  PrintableRtf(const PrintableRtf&) = delete;
  PrintableRtf& operator=(const PrintableRtf&) = delete;

  ByteCursor& bytes() { return in_; }

  // Behind a backslash.
  bool IsAtControlWord() const { return in_.Peek() >= 'a' && in_.Peek() <= 'z'; }
  ControlWord TakeControlWord();
  /// The character that a control symbol stands for. A letter loses its accent.
  char TakeSymbol();

 private:
  std::string printable_;
  ByteCursor in_;
};

}  // namespace quorvex
