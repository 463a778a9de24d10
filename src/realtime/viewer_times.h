#pragma once

#include <string>
#include <vector>

#include "core/steno/steno.h"

namespace quorvex {

class CDocHandle;
class CEngDoc;
class CParagraph;
class LinesOnAir;

// Viewers know a line by its time of day, and a correction names the times whose lines it replaces.
// That takes some care where times come twice or in disorder: in text of several days, when the
// clock was set back, and where somebody has moved or typed text.

/// The time as viewers want it: with frames in the place of hundredths.
std::string TimeBytes(StrokeTime time);

/// The time with which viewers get a line. What goes on from an earlier day is known by its first
/// words of today.
StrokeTime GetLineTime(const CDocHandle& start);

/// Whether a paragraph has a time by which viewers could find it.
bool HasTimeForViewers(const CParagraph& paragraph);

/// What viewers are to replace when a paragraph is corrected.
struct LinesOfViewers {
  struct Range {
    std::string times;                    ///< from the first one to the end
    std::vector<CParagraph*> paragraphs;  ///< whose new lines take the place of those
  };

  std::vector<CParagraph*> paragraphs;  ///< that can only go together
  std::vector<Range> ranges;            ///< none when the lines can't be told from others
  bool holds_others = false;            ///< perhaps many, for the sake of one that has to be sent
};

/// `unsent`: from here on nothing has gone out yet, if that is known. `always`: though many other
/// paragraphs with the same times have to be sent again with it.
LinesOfViewers FindLinesOfViewers(CEngDoc& document, CParagraph& paragraph,
                                  const CParagraph* unsent, bool always, const LinesOnAir& told);

/// The same for all that viewers had of the job today, when nothing of it is left for them. The
/// paragraph may be of an earlier day.
LinesOfViewers FindAllLines(CEngDoc& document, CParagraph& paragraph, const LinesOnAir& told);

/// To be called when a paragraph is corrected. What was removed at the beginning of today's text
/// goes with the first paragraph that is left there, since the range of one of an earlier day
/// doesn't reach that far. Lines of such a day with the same times would go, too.
void CorrectBeginningOfDay(CEngDoc& document, const CParagraph& corrected);

}  // namespace quorvex
