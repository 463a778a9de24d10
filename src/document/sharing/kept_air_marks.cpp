#include "document/sharing/kept_air_marks.h"

#include <algorithm>
#include <map>

#include "document/eng_doc.h"
#include "document/sharing/letters.h"

namespace quorvex {

KeptAirMarks::KeptAirMarks(CEngDoc& document, CParagraph& paragraph, const TextReplacement& change)
    : paragraph_(paragraph),
      begins_paragraph_(paragraph.air().label() == AirMark::kUnknown),
      marks_(document.Get<Letters>().FindAirMarks(paragraph, change.text, change.letters)) {
  // Text off air mustn't begin a paragraph for live readers, not even for a moment.
  if (begins_paragraph_ && std::ranges::count(marks_, AirMark::kOffAir) > 0) {
    off_air_.emplace(document, AirMark::kOffAir);
  }
}

void KeptAirMarks::Set(int index) const {
  std::map<int, AirMark> marks;
  for (const AirMark mark : marks_) {
    index = paragraph_.text().SkipCodes(index);
    if (mark != AirMark::kUnknown) marks[index] = mark;
    ++index;
  }
  if (marks.empty()) return;
  paragraph_.KeepAirMarks(marks);
  if (begins_paragraph_) paragraph_.SetLabelAirMark(AirMark::kUnknown);
}

}  // namespace quorvex
