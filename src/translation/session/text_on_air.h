#pragma once

#include <map>
#include <set>
#include <string>

#include "document/eng_doc.h"
#include "document/job/day_on_air.h"
#include "document/job/marks_of_strokes.h"

namespace quorvex {

/// What those who read along live have of a transcript today. Notes don't tell that, so when they
/// are translated again, the new transcript has it from the one that it replaces: what a stroke
/// writes is on air if its text was. All else is off air, such as strokes that were read in late.
class TextOnAir {
 public:
  explicit TextOnAir(const CEngDoc& transcript);

  /// Tells a new transcript that it was on air today, and what was switched off at the end.
  void PassOnDay(CEngDoc& document) const;
  /// To be called when the notes have been translated into it. Viewers get what differs there.
  void PassOnText(CEngDoc& document) const;
  /// Notes which paragraphs of another version differ from what viewers have. They are due there.
  void CorrectDifferences(CEngDoc& document) const;

 private:
  struct Paragraph {
    int id;
    ParagraphTime time;
  };

  StrokeMarks FindMarks(const CEngDoc& document) const;
  void TakeTimes(CParagraph& paragraph) const;
  void FindParagraphsAgain(CEngDoc& document) const;

  std::map<DocInfoKey, std::u16string> info_;
  std::u16string written_on_air_;                ///< on all days
  StrokeMarks changes_;                          ///< see `GetChangesOfAirMark`
  StrokeMarks strokes_;                          ///< see `ReadStrokeMarks`
  StrokeMarks labels_;                           ///< of labels, by the last strokes before them
  std::map<std::string, StrokeTime> times_;      ///< of the strokes, by their identities
  std::map<std::string, Paragraph> paragraphs_;  ///< by the strokes that have begun them
  std::set<std::u16string> shown_;               ///< paragraphs as viewers have them
  decltype(ToldPlaces::all) told_;
};

/// To be called when an earlier version of a transcript takes the place of the present one. Viewers
/// keep what they have of this, except where both have a paragraph: that is corrected. They get
/// nothing of paragraphs where words may be open again that were redacted since, nor what the notes
/// bring back.
void LeaveTextOnAir(const CEngDoc& present, CEngDoc& earlier);

}  // namespace quorvex
