#include "document/pages/pagination.h"

#include <algorithm>

#include "core/text/code_page.h"
#include "document/eng_doc.h"
#include "document/model/paragraph_label.h"
#include "document/model/print_command.h"
#include "document/pages/line_breaker.h"
#include "settings/user_set.h"

namespace quorvex {

Pagination::Pagination(const CEngDoc& document) : document_(document) { ForgetAll(); }

void Pagination::ForgetAll() {
  break_characters_ = StdStringToWString(document_.user().settings.document.word_wrap_chars);
  ++epoch_;
  changed_ = {&document_.GetFirstParagraph()};
}

void Pagination::OnChanged(const CParagraph& paragraph) {
  changed_.insert(&paragraph);
  // A paragraph's first line depends on its own spacing, and so does the first line of headers,
  // footers and commands in front of it.
  for (const CParagraph* before = paragraph.Previous(); before; before = before->Previous()) {
    changed_.insert(before);
    if (CountsOnPage(document_, *before)) break;
  }
}

void Pagination::OnRemoving(const CParagraph& paragraph) {
  OnChanged(paragraph);
  changed_.erase(&paragraph);
  if (!paragraph.Previous() && paragraph.Next()) changed_.insert(paragraph.Next());
}

// Lines -------------------------------------------------------------------------------------------

const std::vector<DisplayLines::Line>& Pagination::GetLines(const CParagraph& paragraph) {
  ParagraphLayout& layout = paragraph.layout_;
  if (layout.lines_epoch != epoch_) {
    layout.lines = {};
    layout.lines_epoch = epoch_;
  }
  if (!layout.lines.complete()) {
    std::u16string label = GetLabelText(document_, paragraph);
    label.resize(static_cast<std::size_t>(GetLabelLength(document_, paragraph)));
    const LineBreaker breaker(GetFormatDefinition(document_, paragraph), std::move(label),
                              break_characters_);
    breaker.Complete(paragraph.text(), layout.lines);
  }
  return layout.lines.lines();
}

bool Pagination::HasLabelLine(const CParagraph& paragraph) {
  GetLines(paragraph);
  return paragraph.layout_.lines.HasLabelLine();
}

int Pagination::FindLine(const CParagraph& paragraph, int index) {
  const auto& lines = GetLines(paragraph);
  const auto next =
      std::upper_bound(lines.begin() + 1, lines.end(), std::max(index, 0),
                       [](int at, const DisplayLines::Line& line) { return at < line.start; });
  return static_cast<int>(next - lines.begin()) - 1;
}

// Pages -------------------------------------------------------------------------------------------

PagePosition Pagination::GetFirstLine(const CParagraph& paragraph) {
  if (!paragraph.Previous()) {
    PagePosition start;
    start.line = GetFirstLineOfPage(document_);
    return start;
  }
  CountUpTo(paragraph);
  return paragraph.layout_.first_line;
}

PagePosition Pagination::GetPosition(const CParagraph& paragraph, int index) {
  PagePosition position = GetFirstLine(paragraph);
  if (!CountsOnPage(document_, paragraph)) return position;
  const int spacing = paragraph.GetSpacing();
  for (int line = FindLine(paragraph, index); line > 0; --line) {
    AdvanceLine(position, spacing, spacing, false);
  }
  return position;
}

void Pagination::CountUpTo(const CParagraph& paragraph) {
  while (!changed_.empty() && (*changed_.begin())->IsBefore(paragraph)) {
    const CParagraph& changed = **changed_.begin();
    const CParagraph& next = *changed.Next();
    const PagePosition start = CountOver(changed);
    changed_.erase(changed_.begin());
    ParagraphLayout& layout = next.layout_;
    if (layout.page_epoch == epoch_ && layout.first_line == start) continue;
    layout.first_line = start;
    layout.page_epoch = epoch_;
    changed_.insert(changed_.begin(), &next);
  }
}

PagePosition Pagination::CountOver(const CParagraph& paragraph) {
  // Everything before this paragraph is up to date, so the call doesn't lead back here.
  PagePosition position = GetPosition(paragraph, paragraph.GetTextLength());
  if (paragraph.IsPrintCommand()) {
    PassPrintCommand(paragraph, position);
    ++position.abs_line;
    return position;
  }
  if (GetFormatDefinition(document_, paragraph).flags & kPghNumbered) ++position.paragraph_number;
  if (!IsLinelessFormat(document_, paragraph)) {
    AdvanceLine(position, paragraph.GetSpacing(), SpacingFrom(*paragraph.Next()), true);
  }
  return position;
}

/// The spacing of the next paragraph whose lines count on the page.
int Pagination::SpacingFrom(const CParagraph& paragraph) const {
  const CParagraph* counted = &paragraph;
  while (counted->Next() && !CountsOnPage(document_, *counted)) counted = counted->Next();
  return counted->GetSpacing();
}

void Pagination::AdvanceLine(PagePosition& position, int spacing, int next_spacing,
                             bool paragraph_end) const {
  const PageLayout& layout = document_.header().layout;
  ++position.abs_line;
  ++position.line;
  // A double-spaced line takes two half lines and begins on an even one, which has a number.
  const bool half_line_more = layout.military
                                  ? paragraph_end && next_spacing > 1
                                  : spacing > 1 || (next_spacing > 1 && position.line % 2 != 0);
  if (half_line_more) ++position.line;
  if (position.line >= GetPageLength(document_)) {
    ++position.abs_page;
    ++position.page;
    position.line = GetFirstLineOfPage(document_);
  }
}

void Pagination::StartPage(PagePosition& position) const {
  if (position.line == GetFirstLineOfPage(document_)) return;
  ++position.abs_page;
  ++position.page;
  position.line = GetFirstLineOfPage(document_);
}

void Pagination::PassPrintCommand(const CParagraph& command, PagePosition& position) const {
  // Page and paragraph numbers go on from the argument, so it needs a limit.
  constexpr int kLargest = 999'999'999;
  const int argument = std::clamp(command.GetLabel(), -kLargest, kLargest);
  switch (command.GetFormat()) {
    case kPageBreak:
    case kNewPageNumber:
      StartPage(position);
      break;
    case kConditionalPageBreak:
      if ((GetPageLength(document_) - position.line) / 2 < argument) {
        StartPage(position);
      }
      break;
    case kBeginExcerpt:
      position.in_excerpt = true;
      StartPage(position);
      break;
    case kEndExcerpt:
      position.in_excerpt = false;
      StartPage(position);
      break;
    case kOmitElements:
      position.omitted |= argument;
      break;
    case kResumeElements:
      position.omitted &= ~argument;
      break;
    case kNewParagraphNumber:
      position.paragraph_number = argument;
      break;
    case kNewVolumeNumber:
      position.volume = argument;
      break;
    default:
      break;
  }
  if (SetsPageNumber(command)) position.page = argument;
}

bool SetsPageNumber(const CParagraph& paragraph) {
  const int command = paragraph.IsPrintCommand() ? paragraph.GetFormat() : 0;
  return (command == kNewPageNumber || command == kBeginExcerpt) && paragraph.GetLabel() != 0;
}

int GetFirstLineOfPage(const CEngDoc& document) {
  return 2 * std::max(document.header().layout.numbered_header_lines, 0);
}

int GetPageLength(const CEngDoc& document) {
  constexpr int kUsualLength = 50;
  const int first = GetFirstLineOfPage(document);
  const int length = document.header().layout.lines_per_page;
  return length > first ? length : first + kUsualLength;
}

void UpdatePageCounts(CEngDoc& document) {
  const CParagraph& last = document.GetLastParagraph();
  const PagePosition end = document.pagination().GetPosition(last, last.GetTextLength());
  document.SetInfoInt(DocInfoKey::kPages, end.page);
  document.SetInfoInt(DocInfoKey::kLines, end.abs_line);
  document.SetInfoInt(DocInfoKey::kPagesCounted, end.abs_page);
  document.SetInfoInt(DocInfoKey::kPagesBilled, end.abs_page);
}

}  // namespace quorvex
