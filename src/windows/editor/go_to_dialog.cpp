#include "windows/editor/go_to_dialog.h"

#include <QSpinBox>

#include "command_ids.h"
#include "core/text/code_page.h"
#include "core/time/time_text.h"
#include "dialog_ids/editor.h"
#include "editor/cursor_moves.h"
#include "layout/pages/running_paragraphs.h"

namespace quorvex {
namespace {

using namespace dlg::go_to;

}  // namespace

CGotoDlg::CGotoDlg(const std::string& page, QWidget* parent)
    : CDialogExt(dlg::kGoTo, parent), page(page) {
  SetCaptionIcon(cmd::kGoTo);
  // The range goes beyond the last line: otherwise the field might refuse the second digit of "30",
  // and the user would land on 3.
  Control<QSpinBox>(kLine).setRange(0, 99);
  Bind(kPage, this->page);
  Bind(kLine, line);
  Bind(kTimecode, timecode);
  ShowValues();
  FocusControl(kPage);
}

void GoToAskedPlace(EditSession& edit, QWidget* parent, const QRect& caret_on_screen) {
  CGotoDlg dialog(WStringToStdString(CitePage(edit.cursor)), parent);
  dialog.KeepClearOf(caret_on_screen);
  if (!RunDialog(dialog)) return;
  if (dialog.timecode.empty()) {
    GoToPageLine(edit, dialog.page, dialog.line);
  } else {
    GoToTime(edit, ParseTimecodeMs(dialog.timecode));
  }
}

}  // namespace quorvex
