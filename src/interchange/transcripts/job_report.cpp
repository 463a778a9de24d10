#include "interchange/transcripts/job_report.h"

#include <algorithm>

#include "command_ids.h"
#include "core/prompts.h"
#include "core/text/strings.h"
#include "document/job/edit_time.h"
#include "document/job/statistics.h"
#include "document/model/print_command.h"
#include "document/pages/line_numbers.h"
#include "layout/pages/running_paragraphs.h"
#include "string_ids/core.h"

namespace quorvex {
namespace {

bool IsListed(const CDocHandle& at) {
  return (at.IsPrintCommand() || at.IsLinelessFormat()) &&
         at.GetParagraphFormat() != kConditionalPageBreak;
}

/// The text of a list's row. A print command stands in the margin, where its first line holds only
/// a few letters, so its whole text is taken.
std::u16string Describe(const CDocHandle& at) {
  return at.GetLabelText() + (at.IsPrintCommand() ? at.GetParagraphText() : at.GetTextToLineEnd());
}

std::string FormatDuration(int seconds) {
  const int minutes = seconds / 60;
  const int hours = minutes / 60;
  return (hours < 10 ? "0" : "") + IntToString(hours) + ":" + FormatTwoDigits(minutes % 60) + ":" +
         FormatTwoDigits(seconds % 60);
}

}  // namespace

std::u16string JobReport::Item::Row() const {
  return CitePage(at) + u"/" + IntToWideText(GetLineNumber(at)) + u" " + text;
}

void JobReport::Sort(bool by_text) {
  std::stable_sort(items.begin(), items.end(), [by_text](const Item& a, const Item& b) {
    return by_text ? a.text < b.text : a.at.IsBefore(b.at);
  });
}

JobReport MakeJobReport(CEngDoc& document) {
  JobReport report;
  const auto progress = StartProgress(cmd::kJobReport, str::kReading);
  progress->SetRange(0, document.GetParagraphCount());
  ResetStatistics(document, false);
  CDocHandle at(document);
  bool at_end = false;
  for (int done = 0; (!at_end || IsCountingStatistics(document)) && progress->Advance(done);
       ++done) {
    if (!at_end && IsListed(at)) {
      report.items.push_back({at, Describe(at)});
    }
    at_end = at_end || !at.StepParagraph(true, false);
    UpdateStatisticsStep(document, false);
  }
  report.pages = document.GetInfoInt(DocInfoKey::kPagesCounted);
  report.paragraphs = document.GetInfoInt(DocInfoKey::kParagraphs);
  // The file keeps the number of the last line, and the first is 0.
  report.lines = document.GetInfoInt(DocInfoKey::kLines) + 1;
  report.words = document.GetInfoInt(DocInfoKey::kWords);
  report.folios = document.GetInfoInt(DocInfoKey::kFolios);
  report.time_editing = FormatDuration(UpdateTimeEdited(document));
  return report;
}

}  // namespace quorvex
