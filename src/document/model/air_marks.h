#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "document/model/coded_text.h"

namespace quorvex {

/// Whether text was written while the outputs were on, so that live readers have it.
enum class AirMark : std::uint8_t {
  kUnknown,  ///< from a file or an earlier run: nobody knows who has it
  kOffAir,
  kOnAir,
};

/// The air mark of each unit of a paragraph's text. They aren't saved in files.
class AirMarks {
 public:
  AirMark At(int index) const {
    const bool is_known = index >= 0 && index < static_cast<int>(marks_.size());
    return is_known ? marks_[static_cast<std::size_t>(index)] : AirMark::kUnknown;
  }

  /// Whether the paragraph has or had text that was on air, or a label that was.
  bool has_begun() const { return has_begun_; }
  void Begin() { has_begun_ = true; }

  // These functions are to be called before the text changes. `mark` is the mark for newly written
  // text.

  /// Follows a change by live text. Punctuation gets the mark of the text that it ends, even if it
  /// comes later, and a word that began off air stays so to its end.
  void ReplaceLive(const CodedText& text, int index, int erased, std::u16string_view inserted,
                   AirMark mark);
  /// Follows an edit. New words get `mark`. Changes within a word get the word's mark, and so does
  /// text that replaces erased text or stands within text that is off air.
  void ReplaceEdited(const CodedText& text, int index, int erased, std::u16string_view inserted,
                     AirMark mark, bool is_live_end);
  /// Takes over the marks of another paragraph's end, after its text was inserted here.
  void Take(const AirMarks& from, int index, int count, int to);
  void Cut(int length);
  /// Gives the text from `by` to `by_end` the marks of the text that it replaces and that is about
  /// to be erased. So nobody gets the new text who didn't have the old one.
  void PassOn(const CodedText& text, int old, int old_end, int by, int by_end);

 private:
  void Replace(int index, int erased, std::u16string_view inserted, AirMark mark);
  /// Of the marks in a stretch, the one that gives the least away.
  AirMark OfRange(const CodedText& text, int index, int count) const;
  AirMark OfEdit(const CodedText& text, int index, std::u16string_view inserted,
                 AirMark mark) const;

  std::vector<AirMark> marks_;  ///< text behind their end is unknown
  bool has_begun_ = false;
  int erased_at_ = -1;  ///< index at which text was just erased; -1 for none
  AirMark erased_ = AirMark::kUnknown;
};

}  // namespace quorvex
