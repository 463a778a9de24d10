#pragma once

#include <cstdint>
#include <string_view>
#include <vector>

#include "document/model/coded_text.h"

namespace quorvex {

/// Whether text was written for those who read along live.
enum class AirMark : std::uint8_t {
  kUnknown,  ///< it comes from a file or an earlier run: nobody knows who has it
  kOffAir,
  kOnAir,
};

/// The marks of a paragraph's text, unit for unit. No file keeps them.
class AirMarks {
 public:
  AirMark At(int index) const {
    const bool is_known = index >= 0 && index < static_cast<int>(marks_.size());
    return is_known ? marks_[static_cast<std::size_t>(index)] : AirMark::kUnknown;
  }

  /// Whether text of the paragraph is or was on air, or its label is.
  bool has_begun() const { return has_begun_; }
  void Begin() { has_begun_ = true; }

  // To be called before the text changes. `mark` is that of text which is written now.

  /// Follows a change by live text. Marks end the sentence before them, whenever they come, and
  /// nobody gets the end of a word without its beginning.
  void ReplaceLive(const CodedText& text, int index, int erased, std::u16string_view inserted,
                   AirMark mark);
  /// Follows an edit. New words get the mark too, but what mends a word belongs to it, and so does
  /// what is put in the place of erased text or into text that is off the air.
  void ReplaceEdited(const CodedText& text, int index, int erased, std::u16string_view inserted,
                     AirMark mark, bool is_live_end);
  /// Takes over the marks of another paragraph's end, whose text already stands here.
  void Take(const AirMarks& from, int index, int count, int to);
  void Cut(int length);
  /// Gives text from `by` to `by_end` the marks of the text whose place it takes, which is about to
  /// go: nobody gets the new text who hasn't got the old.
  void PassOn(const CodedText& text, int old, int old_end, int by, int by_end);

 private:
  void Replace(int index, int erased, std::u16string_view inserted, AirMark mark);
  /// The mark within a stretch that gives the least away.
  AirMark OfRange(const CodedText& text, int index, int count) const;
  AirMark OfEdit(const CodedText& text, int index, std::u16string_view inserted,
                 AirMark mark) const;

  std::vector<AirMark> marks_;  ///< what lies behind them is unknown
  bool has_begun_ = false;
  int erased_at_ = -1;  ///< text that was just erased here
  AirMark erased_ = AirMark::kUnknown;
};

}  // namespace quorvex
