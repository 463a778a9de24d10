#pragma once

#include <map>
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
};

std::vector<TextOfStrokes> ReadTextOfStrokes(const CParagraph& paragraph);

/// Strokes with air marks, by their identities.
using StrokeMarks = std::map<std::string, AirMark>;

/// Who has the words of the strokes in these paragraphs, as the words themselves tell it. They
/// don't where somebody has deleted them, or where output was switched within them. `changes` are
/// those of `GetChangesOfAirMark`.
StrokeMarks ReadStrokeMarks(const CParagraph& first, const CParagraph& last,
                            const StrokeMarks& changes);

/// Whether some of the text between two places was written while output was off, today or earlier.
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
  AirMark FindWritten(const CParagraph& paragraph, int stroke) const;

  const AirMark now_;
  const StrokeMarks changes_;  ///< see `GetChangesOfAirMark`
  const StrokeMarks marks_;
};

}  // namespace quorvex
