#include "windows/editor/job/job_variables_dialog.h"

#include <QPlainTextEdit>

#include "command_ids.h"
#include "dialog_ids/editor_bars.h"
#include "editor/job/job_variables.h"

namespace quorvex {

using namespace dlg::job_variables;

CJobInfoDlg::CJobInfoDlg(CEngDoc& document, QWidget* parent)
    : CDialogExt(dlg::kJobVariables, parent) {
  SetCaptionIcon(cmd::kJobVariables);
  const std::u16string before = GetJobVariablesText(document);
  SetText(kVariables, before);
  Bind([] {},
       [this, &document, shown = GetWideText(kVariables)] {
         const std::u16string text = GetWideText(kVariables);
         if (text != shown) SetJobVariablesText(document, text);
       });
  Control<QPlainTextEdit>(kVariables).moveCursor(QTextCursor::End);
}

}  // namespace quorvex
