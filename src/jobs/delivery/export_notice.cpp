#include "jobs/delivery/export_notice.h"

#include <algorithm>
#include <utility>

#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/name_list.h"
#include "document/eng_doc.h"
#include "document/model/index_comments.h"
#include "document/model/paragraph_label.h"
#include "document/model/redaction.h"
#include "document/pages/page_number_format.h"
#include "editor/fields/blanks.h"
#include "jobs/reports/index_check.h"
#include "layout/print/cover_page.h"
#include "layout/print/multi_page_options.h"
#include "layout/print/sheet_headings.h"
#include "settings/user_set.h"
#include "string_ids/document.h"
#include "string_ids/jobs.h"

namespace quorvex {
namespace {

bool HasIndex(const CDocHandle& start, const CDocHandle& end) {
  const CParagraph* at = start.paragraph();
  while (at != end.paragraph() && !IsComment(*at, kIndexStart)) at = at->Next();
  return IsComment(*at, kIndexStart);
}

bool HasEmptyBlank(const CDocHandle& start, const CDocHandle& end) {
  std::optional<Blank> blank = FindNextBlank(start);
  while (blank && (blank->IsFilled() || blank->start.IsPrintCommand())) {
    blank = FindNextBlank(blank->end);
  }
  return blank && blank->start.IsBefore(end);
}

/// Whether a header or footer says who may read its pages, or that they aren't final.
bool IsMarking(std::u16string_view text) {
  constexpr std::u16string_view kWords[] = {
      u"CONFIDENTIAL", u"EYES ONLY", u"PRIVILEGED", u"PROTECTIVE ORDER", u"UNDER SEAL",
      u"SEALED",       u"DRAFT",     u"UNEDITED",   u"UNCERTIFIED",      u"NOT CERTIFIED"};
  const std::u16string letters = ToUpperW(text);
  return std::ranges::any_of(kWords, [&](auto word) { return letters.find(word) != letters.npos; });
}

bool LosesMarking(const CEngDoc& document, const LayoutOptions& look) {
  if (!look.footers && IsMarking(StdStringToWString(GetFooterText(document)))) return true;
  const CParagraph* at = &document.GetFirstParagraph();
  const auto is_lost = [&] {
    const int base = at->IsPrintCommand() ? kPghFixed : GetFormatDefinition(document, *at).base;
    return ((base == kPghHeader && !look.headers) || (base == kPghFooter && !look.footers)) &&
           IsMarking(at->GetPlainText());
  };
  while (at && !is_lost()) at = at->Next();
  return at != nullptr;
}

}  // namespace

void ExportNotice::Add(CEngDoc& document) {
  CDocHandle end(document);
  end.MoveToDocumentEnd();
  Add(CDocHandle(document), end);
}

void ExportNotice::Add(const CDocHandle& start, const CDocHandle& end) {
  CEngDoc& document = start.GetDocument();
  const bool has_index = HasIndex(start, end);
  if (HidesRedacted(document) && HoldsRedacted(start, end)) {
    has_left_out_ = true;
    has_index_ = has_index_ || has_index;
  }
  AddShown(start, end);
  if (has_index && IsIndexOutdated(document)) AddFault(str::kIndexIsOutdated, document);
  if (HasEmptyBlank(start, end)) AddFault(str::kBlanksAreEmpty, document);
}

void ExportNotice::AddPages(CEngDoc& document, const LayoutOptions& look) {
  const bool is_draft = look.comments;  // which nobody else reads
  if (is_draft) return;
  CDocHandle end(document);
  end.MoveToDocumentEnd();
  AddShown(CDocHandle(document), end);
  if (LosesMarking(document, look)) AddFault(str::kMarkingIsLeftOut, document);
}

void ExportNotice::AddPrintout(CEngDoc& document, const PrintSettings& settings) {
  const bool is_condensed = IsMultiPage(settings);
  AddPages(document, PaperOptions(document, settings, is_condensed));
  if (!is_condensed) return;
  AddFields(settings.multi_hdr_ftr, document);
  AddCover(document);
}

void ExportNotice::AddCover(const CEngDoc& document) {
  AddFields(GetCoverTemplate(document.user()), document);
}

void ExportNotice::AddFields(std::u16string_view text, const CEngDoc& document) {
  if (HasEmptyJobField(text, GetJobValues(document))) AddFault(str::kBlanksAreEmpty, document);
}

void ExportNotice::AddShown(const CDocHandle& start, const CDocHandle& end) {
  const CEngDoc& document = start.GetDocument();
  if (ShowsWhatUserHides(document) && HoldsRedacted(start, end)) {
    AddFault(str::kRedactedIsShown, document);
  }
}

void ExportNotice::AddComments(const CEngDoc& document) {
  const auto is_comment = [](const CParagraph& at) {
    return IsComment(at, {}) && !IsComment(at, kIndexStart) && !IsComment(at, kIndexEnd);
  };
  const CParagraph* at = &document.GetFirstParagraph();
  while (at && !is_comment(*at)) at = at->Next();
  if (at) AddFault(str::kCommentsAreShown, document);
}

/// A transcript is added for each of its files.
void ExportNotice::AddFault(int alert, const CEngDoc& document) {
  std::vector<std::string>& names = faults_[alert];
  const std::string name = PathText(document.GetPath().stem());
  if (std::ranges::count(names, name) == 0) names.push_back(name);
}

void ExportNotice::TellFaults() {
  for (const auto& [alert, names] : std::exchange(faults_, {})) {
    ShowAlert(alert, Buttons::kOk, ListNames(names));
  }
}

void ExportNotice::Tell() {
  if (!lost_letters.empty()) ShowAlert(str::kLettersLost, Buttons::kOk, lost_letters);
  if (has_left_out_) ShowAlert(has_index_ ? str::kRedactedLeftOutButIndex : str::kRedactedLeftOut);
  TellFaults();
}

bool ExportNotice::MayGoOut() {
  if (faults_.empty()) return true;
  TellFaults();
  return ShowAlert(str::kHandOnWithFaults, Buttons::kYesNoSafe) == Answer::kYes;
}

}  // namespace quorvex
