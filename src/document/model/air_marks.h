#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "document/model/coded_text.h"

namespace quorvex {

/// Whether text was written while the outputs were on, so that live readers have it.
enum class AirMark : std::uint8_t {
  kUnknown,  ///< of a transcript that nobody reads along with
  kOffAir,
  kOnAir,
  kOnAirBefore,  ///< in an earlier session: live readers get changes as corrections only
};

/// The air mark of each unit of a paragraph's text.
class AirMarks {
 public:
  AirMarks() = default;
  /// Reads what `Describe` has returned for this text. All that it doesn't name is off air, and so
  /// is everything when the two don't fit together.
  AirMarks(std::u16string_view lengths, std::u16string_view text);
  /// The marks as files keep them: how many characters are on air, how many of the next ones
  /// aren't, and so on. Empty when the paragraph never was on air.
  std::u16string Describe(std::u16string_view text) const;

  AirMark At(int index) const {
    const bool is_known = index >= 0 && index < static_cast<int>(marks_.size());
    return is_known ? marks_[static_cast<std::size_t>(index)] : AirMark::kUnknown;
  }

  /// Whether this session has begun the paragraph on air: with text, or with its label.
  bool has_begun() const { return has_begun_; }
  void Begin() { has_begun_ = true; }
  /// Whether live readers have something of it, from this session or an earlier one.
  bool IsKnown() const { return has_begun_ || was_begun_; }
  bool IsKnownAt(int index) const { return At(index) >= AirMark::kOnAir; }
  /// To be called when live text goes on with new lines behind the text up to `end`.
  void EndLines(int from, int end);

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
  void ForgetErased() { erased_at_ = -1; }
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
  bool was_begun_ = false;
  int erased_at_ = -1;  ///< index at which text was just erased; -1 for none
  AirMark erased_ = AirMark::kUnknown;
};

}  // namespace quorvex
