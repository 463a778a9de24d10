#pragma once

#include <algorithm>
#include <map>
#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "document/model/doc_handle.h"
#include "document/model/paragraph.h"

namespace quorvex {

class CEngDoc;

/// The text of a translation within a paragraph. The first one belongs to the strokes that have
/// begun the paragraph, or goes on from the one before.
struct TextOfStrokes {
  int from;
  int to;
  StrokeRange strokes;
  bool begins_paragraph = false;

  /// Of the strokes that begin a paragraph, the last one has written its first words.
  StrokeRange GetWriters() const {
    const int first = begins_paragraph ? std::max(strokes.end() - 1, strokes.first) : strokes.first;
    return {first, strokes.end() - first};
  }
};

std::vector<TextOfStrokes> ReadTextOfStrokes(const CParagraph& paragraph);

/// Whether a place has a word on both sides.
bool StandsWithinWord(const CodedText& text, int index);
/// The end of the word that begins or goes on behind a place.
int FindEndOfWord(const CodedText& text, int index);

/// Strokes with air marks, by their identities.
using StrokeMarks = std::map<std::string, AirMark>;

/// Who has the words of the strokes in these paragraphs, as the words themselves tell it. They
/// don't where somebody has deleted them, or where output was switched within them. `changes` are
/// those of `GetChangesOfAirMark`.
StrokeMarks ReadStrokeMarks(const CParagraph& first, const CParagraph& last,
                            const StrokeMarks& changes);

/// The mark with which a stroke was written, whatever has become of its words. `changes` are those
/// of today or of all days.
AirMark FindWrittenMark(const CParagraph& paragraph, int stroke, const StrokeMarks& changes);

/// The marks with which all strokes of these paragraphs were written, on whatever day. The order of
/// the transcript's strokes tells them (`KeepAirMark`). None if nobody has ever read along.
StrokeMarks ReadWrittenMarks(const CEngDoc& document, const CParagraph& first,
                             const CParagraph& last);
/// What a transcript with these strokes keeps of this in `DocInfoKey::kWrittenOnAir`, in front of
/// the `changes` that it knows.
std::u16string TellWrittenMarks(const std::vector<ParagraphUnit>& strokes, const StrokeMarks& marks,
                                const StrokeMarks& changes = {});
/// Keeps the marks of strokes that have come from elsewhere, or stand at another place now: their
/// order doesn't tell them any more.
void KeepWrittenMarks(CEngDoc& document, const StrokeMarks& marks);
/// The marks of all strokes in two transcripts, for the one into which the other is copied. Where
/// nothing tells those of a source `is_off_air`, all of it is.
StrokeMarks JoinWrittenMarks(const CEngDoc& target, const CEngDoc& source, bool is_off_air);

/// What was written between two places while output was off, today or earlier.
struct TextOffAir {
  std::set<int> paragraphs;  ///< the ids of those that hold some of it
  bool is_all = true;        ///< there is no other text
};
TextOffAir FindTextOffAir(const CDocHandle& from, const CDocHandle& to);
/// Whether there is any.
bool HoldsTextOffAir(const CDocHandle& from, const CDocHandle& to);

/// The text of a paragraph with the air marks that it gets while it is written live.
struct LiveText {
  CodedText text;
  AirMarks marks;

  void Write(std::u16string_view added, AirMark mark);
};

/// Knows who has what the strokes of some paragraphs have written. What they are translated to
/// later is for the same receivers, as if it had been written live. To be made before the text
/// changes.
class MarksOfStrokes {
 public:
  MarksOfStrokes(const CEngDoc& document, const CParagraph& first, const CParagraph& last);

  /// The mark of what these strokes have written; unknown if there are none.
  AirMark Find(const CParagraph& paragraph, const StrokeRange& strokes) const;
  /// Marks what strokes have written anew between two places. It replaces the text from `old` up to
  /// there, and will begin paragraphs at the `breaks`.
  void Set(CParagraph& paragraph, int old, int from, int to, const std::vector<int>& breaks) const;

 private:
  const AirMark now_;
  const StrokeMarks changes_;  ///< see `GetChangesOfAirMark`
  const StrokeMarks marks_;
  std::set<std::string> sticking_;  ///< strokes whose words only stick to others
};

}  // namespace quorvex
