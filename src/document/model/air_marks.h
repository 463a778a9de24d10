#pragma once

#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "document/model/air_edit.h"
#include "document/model/coded_text.h"

namespace quorvex {

/// The air mark of each unit of a paragraph's text, and that of its label. Live readers get the
/// label with the text, so of a paragraph without any text for them they only have it if it was on
/// air itself.
class AirMarks {
 public:
  AirMarks() = default;
  /// Reads what `Describe` has returned for this text. All that it doesn't name is off air, and so
  /// is everything when the two don't fit together.
  AirMarks(std::u16string_view lengths, std::u16string_view text);
  /// The marks as files keep them: how many characters are on air, how many of the next ones
  /// aren't, and so on. Empty when the paragraph never was on air, unless it's nothing but a label.
  std::u16string Describe(std::u16string_view text) const;

  AirMark At(int index) const { return GetMarkAt(marks_, index); }

  /// Whether this session has begun the paragraph on air: with text, or with its label.
  bool has_begun() const { return has_begun_; }
  void Begin(int switchings) {
    TakeLabel(AirMark::kOnAir.After(static_cast<std::uint16_t>(switchings)));
  }
  AirMark label() const { return label_; }
  void TakeLabel(AirMark label);
  /// Whether live readers have something of it, from this session or an earlier one.
  bool IsKnown() const { return has_begun_ || was_begun_; }
  bool IsKnownAt(int index) const { return At(index) >= AirMark::kOnAir; }
  /// The reporter has sent text to viewers by hand: that at the indexes for which `is_sent` is
  /// true. From then on they get its changes as corrections, and nobody gets it as live text.
  /// Returns whether they lacked any of it.
  bool PutOnAir(std::u16string_view text, const std::function<bool(int index)>& is_sent);
  /// To be called when live text goes on with new lines behind the text up to `end`.
  void EndLines(int from, int end);

  // These functions are to be called before the text changes. `mark` is the mark for newly written
  // text.

  /// Follows a change by live text. Punctuation gets the mark of the text that it ends, even if it
  /// comes later, and a word that began off air stays so to its end.
  void ReplaceLive(const CodedText& text, int index, int erased, std::u16string_view inserted,
                   AirMark mark);
  /// Follows an edit. A word that takes the place of another gets the mark of that, and every other
  /// one gets `mark`; off air if it stands `among_hidden` text. Changes that touch are one edit, so
  /// it doesn't matter in which steps somebody types, deletes and puts back.
  void ReplaceEdited(const CodedText& text, int index, int erased, std::u16string_view inserted,
                     AirMark mark, bool among_hidden);
  /// To be called before the words of a stretch change places. They take their marks along.
  void BeginMoves(const CodedText& text, int from, int to, AirMark mark);
  /// Takes over the marks of another paragraph's end, after its text was inserted here.
  void Take(const AirMarks& from, int index, int count, int to);
  /// Marks characters that have kept their marks, by their indexes.
  void Keep(const std::map<int, AirMark>& marks);
  void Cut(int length);
  void EndEdit() { edit_ = {}; }
  /// Marks the text from `by` to `by_end`, which is already there, for the text that it replaces
  /// and that is about to be erased. `mark` is the mark for newly written text.
  void PassOn(const CodedText& text, int old, int old_end, int by, int by_end, AirMark mark);

 private:
  bool HoldsEarlierText(int from) const;
  void Replace(int index, int erased, std::u16string_view inserted, AirMark mark);
  /// To be called when marks have changed.
  void FindBeginning();
  /// Whether what stands between the indexes is a part of what is being edited.
  bool IsInEdit(const CodedText& text, int from, int to) const;
  /// Whoever has deleted words may go on at the other side of the blank beside them.
  void TakeInGap(const CodedText& text, int index);
  /// Output has been switched since the last change. Words that the edit has put there belong to
  /// the text now, but those that were deleted may still be replaced.
  void SwitchEdit(const CodedText& text, int index, int end, AirMark mark);
  /// Keeps the edit at its place when something else changes.
  void MoveEdit(int index, int erased, int inserted);
  /// Marks what the edit has just put between two places, word for word like the old text.
  void MarkNewWords(const CodedText& text, int from, int to);

  std::vector<AirMark> marks_;  ///< text behind their end is unknown
  AirMark label_ = AirMark::kUnknown;
  bool has_begun_ = false;
  bool was_begun_ = false;
  AirEdit edit_;
};

}  // namespace quorvex
