#include "windows/jobs/reports/report_wizard.h"

#include "command_ids.h"
#include "string_ids/layout.h"

namespace quorvex {

ReportWizard::ReportWizard(int title_id, int command, const CEngDoc& document, QWidget* parent)
    : CWizDlg(title_id, parent), others_(ListTranscriptsBeside(document.GetPath())) {
  SetCaptionIcon(command);
}

void ReportWizard::ExchangePage() {
  if (page == kVolumesPage) ExchangeText(scope_.volumes);
  if (page == kScopePage) ExchangeRadio(wants_others_);
  if (page == kDocumentsPage) ExchangeFiles(others_, scope_.documents);
}

void ReportWizard::PreviousPage() {
  if (--page == kDocumentsPage && !offers_others_) --page;
}

void ReportWizard::NextPage() {
  if (++page != kDocumentsPage) return;
  offers_others_ = wants_others_ && MayTakeOthers();
  if (offers_others_) return;
  scope_.documents.clear();
  ++page;
}

CWizMakeIndex::CWizMakeIndex(const CEngDoc& document, QWidget* parent)
    : ReportWizard(str::kIndexWizard, cmd::kIndex, document, parent) {}

}  // namespace quorvex
