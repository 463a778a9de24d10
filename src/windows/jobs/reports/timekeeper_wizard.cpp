#include "windows/jobs/reports/timekeeper_wizard.h"

#include "command_ids.h"
#include "core/files/path_text.h"
#include "core/text/strings.h"
#include "jobs/reports/timekeeper.h"
#include "string_ids/layout.h"
#include "windows/frame/main_frame.h"
#include "windows/kit/wait_cursor.h"

namespace quorvex {

CWizTimekeeper::CWizTimekeeper(EditSession& edit, QWidget* parent)
    : ReportWizard(str::kTimekeeperWizard, cmd::kTimekeeper, edit.document(), parent),
      edit_(edit),
      formats_(GetTimedFormats(edit.user())) {}

bool CWizTimekeeper::MayTakeOthers() const {
  return GetMainFrame() == nullptr || !GetMainFrame()->IsTranslating();
}

void CWizTimekeeper::ExchangePage() {
  ReportWizard::ExchangePage();
  if (page_id() == str::kTimekeeperFormatsPage) ExchangeFormats();
  if (page_id() == str::kTimekeeperReportPage && filling) {
    for (const std::u16string& line : report_) values.more_items.push_back(EscapedText(line));
  }
}

void CWizTimekeeper::ExchangeFormats() {
  if (!filling) {
    formats_ = values.chosen;
    edit_.user().settings.document.time_keeper_pghs.assign(formats_.begin(), formats_.end());
    return;
  }
  int number = 0;
  for (const PghFormatData& format : edit_.document().header().formats) {
    values.more_items.push_back(FormatTwoDigits(number++) + ": " + format.name);
  }
  values.chosen = formats_;
}

void CWizTimekeeper::NextPage() {
  if (page_id() == str::kTimekeeperFormatsPage) {
    const WaitCursor wait;
    report_ = MakeTimekeeperReport(edit_.document(), scope(), formats_);
  } else if (page_id() == str::kTimekeeperReportPage) {
    InsertTimekeeperReport(edit_, report_);
  }
  ReportWizard::NextPage();
}

}  // namespace quorvex
