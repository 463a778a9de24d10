#include "document/sharing/kept_air_marks.h"

#include <algorithm>
#include <map>

#include "core/text/chars.h"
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

void MarkEndLikeText(CParagraph& paragraph, int index) {
  const CodedText& text = paragraph.text();
  int last = text.PreviousText(index);
  while (last != -1 && !IsWordChar(text.At(last))) last = text.PreviousText(last);
  const AirMark mark = paragraph.air().At(last);
  if (mark == AirMark::kUnknown) return;
  std::map<int, AirMark> marks;
  bool has_blank = false;
  for (int i = text.NextText(last); i < text.size(); i = text.NextText(i)) {
    const bool is_blank = IsSpaceOrLockspace(text.At(i));
    if (IsWordChar(text.At(i)) || (has_blank && !is_blank)) break;
    has_blank = is_blank;
    if (paragraph.air().IsKnownAt(i) != paragraph.air().IsKnownAt(last)) marks[i] = mark;
  }
  if (!marks.empty()) paragraph.KeepAirMarks(marks);
}

}  // namespace quorvex
