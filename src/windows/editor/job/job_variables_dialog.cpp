#include "windows/editor/job/job_variables_dialog.h"

#include <QPlainTextEdit>

#include "command_ids.h"
#include "core/prompts.h"
#include "dialog_ids/editor_bars.h"
#include "editor/job/job_variables.h"
#include "string_ids/editor.h"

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
         if (text == shown) return;
         const std::u16string left_out = SetJobVariablesText(document, text);
         if (!left_out.empty()) ShowAlert(str::kVariablesLeftOut, Buttons::kOk, left_out);
       });
  Control<QPlainTextEdit>(kVariables).moveCursor(QTextCursor::End);
}

}  // namespace quorvex
