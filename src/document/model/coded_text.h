#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "document/model/text_codes.h"

namespace quorvex {

/// What codes have set at a place of the text.
struct RunAttributes {
  int type = kPlainText;
  int font = 0;

  bool operator==(const RunAttributes&) const = default;
};

/// The strokes behind a place of the text: the number of the first, counted in the paragraph, and
/// how many the translation used.
struct StrokeRange {
  int first = 0;
  int count = 0;

  int end() const { return first + count; }
  bool operator==(const StrokeRange&) const = default;
};

/// Text with codes, and quick answers to what is in force at any place of it. Index -1 stands
/// before everything.
class CodedText {
 public:
  const std::u16string& units() const { return units_; }
  int size() const { return static_cast<int>(units_.size()); }
  /// A blank outside the text.
  char16_t At(int index) const { return Holds(index) ? units_[index] : u' '; }
  /// The same with both units of a character that has two.
  std::u16string_view CharacterAt(int index) const;

  /// Whether text stands there. Outside everything counts as text, so that walks end there.
  bool IsTextAt(int index) const { return !Holds(index) || IsText(units_[index]); }
  bool IsCodeStartAt(int index) const { return Holds(index) && IsCodeStart(units_[index]); }
  bool IsCodeDigitAt(int index) const { return Holds(index) && IsCodeDigit(units_[index]); }

  /// The next character after the one at the index; the size when there is none. A surrogate pair
  /// is one character, which stands at its first unit.
  int NextText(int index) const;
  /// The last character before the index; -1 when there is none.
  int PreviousText(int index) const;
  /// The first text unit at or after the index.
  int SkipCodes(int index) const { return IsTextAt(index) ? index : NextText(index); }
  /// Just behind the last text unit before the index: codes in between are passed backwards.
  int BackOverCodes(int index) const;
  /// The next code of this kind at or after the index; -1 when there is none.
  int FindCode(int index, char16_t code) const;
  /// Whether such a code stands between the index and the next text unit.
  bool HasCodeAt(int index, char16_t code) const;

  /// A code that begins at the index itself doesn't count.
  RunAttributes RunAt(int index, int paragraph_font) const;
  /// A strokes code that begins at the index does count.
  StrokeRange StrokesAt(int index, int paragraph_strokes) const;

  void Replace(int index, int count, std::u16string_view text);

 private:
  // What holds just before a code, remembered every few hundred units so that no question reads
  // the text from its start.
  struct Checkpoint {
    int index = 0;
    int type = kPlainText;
    int font = -1;          // -1: the paragraph's
    int first_stroke = 0;   // without the paragraph's own strokes
    int stroke_count = -1;  // -1: no strokes code yet
  };

  bool Holds(int index) const { return index >= 0 && index < size(); }
  Checkpoint ReadUpTo(int index, bool with_code_at_index) const;

  std::u16string units_;
  mutable std::vector<Checkpoint> checkpoints_;
};

}  // namespace quorvex
