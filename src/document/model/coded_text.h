#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "document/model/text_codes.h"

namespace quorvex {

/// The kind and font of text, as set by the codes before it.
struct RunAttributes {
  int type = kPlainText;
  int font = 0;

  bool operator==(const RunAttributes&) const = default;
};

/// The strokes of the translation to which a place of the text belongs: the number of the first
/// stroke in the paragraph, and how many there are.
struct StrokeRange {
  int first = 0;
  int count = 0;

  int end() const { return first + count; }
  bool operator==(const StrokeRange&) const = default;
};

/// Text with codes in it. Tells quickly which kind, font and strokes any place of it has. Index -1
/// is in front of the text.
class CodedText {
 public:
  const std::u16string& units() const { return units_; }
  int size() const { return static_cast<int>(units_.size()); }
  /// Whether there is nothing but blanks.
  bool IsBlank() const;
  /// The unit at the index; outside the text a blank.
  char16_t At(int index) const { return Holds(index) ? units_[index] : u' '; }
  /// The character at the index, with both units if it has two.
  std::u16string_view CharacterAt(int index) const;

  /// Whether there is text and no code at the index. Also true outside the text, so that loops end
  /// there.
  bool IsTextAt(int index) const { return !Holds(index) || IsText(units_[index]); }
  bool IsCodeStartAt(int index) const { return Holds(index) && IsCodeStart(units_[index]); }
  bool IsCodeDigitAt(int index) const { return Holds(index) && IsCodeDigit(units_[index]); }

  /// The index of the next character behind the one at `index`; the text's length when there is
  /// none. A surrogate pair counts as one character, which stands at its first unit.
  int NextText(int index) const;
  /// The index of the last character before `index`; -1 when there is none.
  int PreviousText(int index) const;
  /// The index of the first text unit at or behind `index`.
  int SkipCodes(int index) const { return IsTextAt(index) ? index : NextText(index); }
  /// The index directly behind the last text unit before `index`, in front of the codes in between.
  int BackOverCodes(int index) const;
  /// The index of the next code of this kind at or behind `index`; -1 when there is none.
  int FindCode(int index, char16_t code) const;
  /// Whether a code of this kind stands between the index and the next text unit.
  bool HasCodeAt(int index, char16_t code) const;

  /// Kind and font at the index. A code that begins there doesn't count yet.
  RunAttributes RunAt(int index, int paragraph_font) const;
  /// The strokes of the translation at the index. A strokes code that begins there counts already.
  StrokeRange StrokesAt(int index, int paragraph_strokes) const;

  void Replace(int index, int count, std::u16string_view text);

 private:
  // The state just before a code. One is remembered every few hundred units, so that the text
  // needn't be read from its start each time.
  struct Checkpoint {
    int index = 0;
    int type = kPlainText;
    int font = -1;          // -1: the paragraph's font
    int first_stroke = 0;   // not counting the paragraph's own strokes
    int stroke_count = -1;  // -1: there was no strokes code yet
  };

  bool Holds(int index) const { return index >= 0 && index < size(); }
  Checkpoint ReadUpTo(int index, bool with_code_at_index) const;

  std::u16string units_;
  mutable std::vector<Checkpoint> checkpoints_;
};

}  // namespace quorvex
