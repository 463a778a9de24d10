#include "layout/pages/running_paragraphs.h"

#include <algorithm>

#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/model/index_comments.h"
#include "document/model/paragraph_label.h"
#include "document/model/print_command.h"
#include "document/pages/line_numbers.h"
#include "document/pages/pagination.h"
#include "layout/lay_out_page.h"
#include "layout/pages/page_maker.h"

namespace quorvex {

int GetBaseWithPictures(const CEngDoc& document, const CParagraph& paragraph) {
  const CParagraph* shown = &paragraph;
  if (paragraph.IsPrintCommand()) {
    if (paragraph.GetFormat() != kGraphicCommand) return kPghFixed;
    while (shown && shown->IsPrintCommand()) shown = shown->Next();
    if (!shown) return kPghFixed;
  }
  return GetFormatDefinition(document, *shown).base;
}

void RunningParagraphs::Update() {
  if (revision_ == document_.revision()) return;
  revision_ = document_.revision();
  headers_.clear();
  footers_.clear();
  number_formats_.clear();
  indexes_.clear();
  int previous_base = kPghFixed;
  for (CParagraph* at = &document_.GetFirstParagraph(); at; at = at->Next()) {
    if (at->IsPrintCommand() && at->GetFormat() == kPageNumberFormatCommand) {
      number_formats_.push_back(at);
    }
    if (const CParagraph* const end = FindEndOfIndex(*at)) indexes_.emplace_back(at, end);
    const int base = GetBaseWithPictures(document_, *at);
    if (base != previous_base) {
      if (base == kPghHeader) headers_.push_back(at);
      if (base == kPghFooter) footers_.push_back(at);
    }
    previous_base = base;
  }
}

CParagraph* RunningParagraphs::Find(const std::vector<CParagraph*>& starts, int abs_page) const {
  const auto next =
      std::partition_point(starts.begin(), starts.end(), [&](const CParagraph* start) {
        return document_.pagination().GetFirstLine(*start).abs_page <= abs_page;
      });
  return next == starts.begin() ? nullptr : next[-1];
}

CParagraph* RunningParagraphs::GetHeader(int abs_page) {
  Update();
  return Find(headers_, abs_page);
}

CParagraph* RunningParagraphs::GetFooter(int abs_page) {
  Update();
  return Find(footers_, abs_page);
}

bool RunningParagraphs::IsOfIndex(const CParagraph& paragraph) {
  Update();
  return std::ranges::any_of(indexes_, [&](const auto& index) {
    return index.first->IsBefore(paragraph) && paragraph.IsBefore(*index.second);
  });
}

std::string RunningParagraphs::GetPageNumberFormat(const CParagraph& paragraph) {
  Update();
  const auto next =
      std::partition_point(number_formats_.begin(), number_formats_.end(),
                           [&](const CParagraph* command) { return command->IsBefore(paragraph); });
  if (next == number_formats_.begin()) return {};
  return WStringToStdString(next[-1]->GetPlainText());
}

PageName RunningParagraphs::NamePage(const CDocHandle& at) {
  Pagination& pagination = document_.pagination();
  const PagePosition position = GetPositionOnPage(at);
  CParagraph* start = &at.GetParagraph();
  while (start->Previous() && pagination.GetFirstLine(*start).abs_page == position.abs_page) {
    CParagraph& before = *start->Previous();
    const PagePosition end = pagination.GetPosition(before, before.GetTextLength());
    if (end.abs_page != position.abs_page) break;
    start = &before;
  }
  return NamePage(*start, position.page);
}

PageName RunningParagraphs::NamePage(CParagraph& first, int page) {
  std::string format = GetPageNumberFormat(FindFirstText(document_, first));
  if (format.empty()) format = GetDefaultPageNumberFormat(document_);
  return quorvex::NamePage(page, format);
}

std::u16string CitePage(const CDocHandle& at) {
  return StdStringToWString(at.GetDocument().Get<RunningParagraphs>().NamePage(at).Whole());
}

std::u16string CiteLine(const CDocHandle& at) {
  return u"page " + CitePage(at) + u" line " + IntToWideText(GetLineNumber(at));
}

std::u16string GetSpeakerName(const CEngDoc& document, const CParagraph& paragraph) {
  const CParagraph* speaker = &paragraph;
  while (speaker && (speaker->IsPrintCommand() ||
                     document.GetPghFormat(speaker->GetFormat()).base != kPghSpeaker)) {
    speaker = speaker->Previous();
  }
  return speaker ? GetLabelName(document, *speaker) : std::u16string();
}

}  // namespace quorvex
