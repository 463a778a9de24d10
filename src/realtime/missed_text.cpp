#include "realtime/missed_text.h"

#include <algorithm>
#include <utility>

#include "core/text/chars.h"

namespace quorvex {

bool MissedText::Range::Holds(const CDocHandle& at) const {
  const bool is_there = from.paragraph() && to.paragraph();
  if (!is_there || &from.GetDocument() != &at.GetDocument()) return false;
  return !at.IsBefore(from) && (is_open || at.IsBefore(to));
}

void MissedText::Begin(const CDocHandle& at) {
  CDocHandle from(at);
  // Whatever is written at the start of a paragraph comes behind its label.
  if (from.IsAtParagraphTextStart()) from.SetBeforeParagraphStart();
  ranges_.push_back({StayingPosition(from), StayingPosition(from), true});
}

void MissedText::End(const CDocHandle& at) {
  if (ranges_.empty() || !std::exchange(ranges_.back().is_open, false)) return;
  ranges_.back().to = StayingPosition(at);
}

bool MissedText::Holds(const CDocHandle& at) const {
  if (ranges_.empty()) return false;
  CDocHandle text(at);
  while (IsClosingPunctuation(text.GetChar()) && !text.IsAtParagraphTextStart()) {
    text.SetCharIndex(text.GetParagraph().text().PreviousText(text.index()));
  }
  return std::ranges::any_of(ranges_, [&text](const Range& range) { return range.Holds(text); });
}

void MissedText::NoteUnclear(const std::set<int>& paragraphs) {
  paragraphs_.insert(paragraphs.begin(), paragraphs.end());
  unclear_.insert(paragraphs.begin(), paragraphs.end());
}

void MissedText::Forget(CEngDoc& document, CParagraph& paragraph) {
  paragraphs_.erase(paragraph.GetId());
  unclear_.erase(paragraph.GetId());
  starts_.erase(paragraph.GetId());
  const CDocHandle start(document, paragraph, -1);
  const CDocHandle end(document, paragraph, paragraph.GetTextLength());
  std::vector<Range> left;
  for (Range& range : ranges_) {
    const bool is_elsewhere = !range.from.paragraph() || !range.to.paragraph() ||
                              end.IsBefore(range.from) ||
                              (!range.is_open && range.to.IsBefore(start));
    if (is_elsewhere) {
      left.push_back(range);
      continue;
    }
    if (range.from.IsBefore(start)) left.push_back({range.from, StayingPosition(start), false});
    if (range.is_open || end.IsBefore(range.to)) {
      left.push_back({StayingPosition(end), range.to, range.is_open});
    }
  }
  ranges_ = std::move(left);
}

}  // namespace quorvex
