#include "windows/interchange/job_report_dialog.h"

#include "command_ids.h"
#include "core/text/strings.h"
#include "dialog_ids/interchange.h"
#include "editor/edit_session.h"
#include "windows/editor/eng_child_frame.h"

namespace quorvex {

using namespace dlg::job_report;

void CStatsDlg::ShowFor(CEngChildFrame& window) {
  delete window.findChild<CStatsDlg*>();
  (new CStatsDlg(MakeJobReport(window.edit().document()), window))->show();
}

CStatsDlg::CStatsDlg(JobReport report, CEngChildFrame& window)
    : CDialogExt(dlg::kJobReport, &window), report_(std::move(report)), window_(window) {
  SetCaptionIcon(cmd::kJobReport);
  SetText(kPages, IntToString(report_.pages));
  SetText(kParagraphs, IntToString(report_.paragraphs));
  SetText(kLines, IntToString(report_.lines));
  SetText(kWords, IntToString(report_.words));
  SetText(kFolios, IntToString(report_.folios));
  SetText(kTimeEditing, report_.time_editing);
  FillList();
  FocusControl(kItems);
  OnClick(dlg::job_report::kGoTo, [this] { OnGoTo(); });
  OnDoubleClick(kItems, [this] { OnGoTo(); });
  OnClick(kSort, [this] { OnSort(); });
  connect(this, &QDialog::finished, this, &QObject::deleteLater);
  connect(&window, &ChildFrame::Closing, this, [this] {
    report_.items.clear();  // the items hold positions in the transcript, which is about to close
    reject();
  });
}

void CStatsDlg::FillList() {
  std::vector<std::u16string> rows;
  for (const JobReport::Item& item : report_.items) rows.push_back(item.Row());
  SetItems(kItems, rows);
}

void CStatsDlg::OnGoTo() {
  const int row = GetNumber(kItems);
  if (row < 0 || row >= std::ssize(report_.items)) return;
  EditSession& edit = window_.edit();
  edit.Move([&] { edit.MoveCursorTo(report_.items[row].at); });
}

void CStatsDlg::OnSort() {
  sort_by_text_ = !sort_by_text_;
  report_.Sort(sort_by_text_);
  FillList();
}

}  // namespace quorvex
