#include "windows/notes/go_to_fold_dialog.h"

#include "command_ids.h"
#include "dialog_ids/notes.h"
#include "writers/notes/note_tape.h"

namespace quorvex {

using namespace dlg::go_to_fold;

CGotoFoldDlg::CGotoFoldDlg(int stroke_number, int fold_size, QWidget* parent)
    : CDialogExt(dlg::kGoToFold, parent), stroke_number(stroke_number), fold_size(fold_size) {
  SetCaptionIcon(cmd::kGoTo);
  Bind(kStroke, this->stroke_number);
  Bind(kFoldSize, this->fold_size);
  SetNumber(kFold, FoldOf(stroke_number - 1, fold_size));
  for (const int id : {kFold, kFoldSize}) {
    OnUserChange(id, [this] {
      SetNumber(kStroke, FirstStrokeOf(GetNumber(kFold), GetNumber(kFoldSize)) + 1);
    });
  }
  FocusControl(kStroke);
}

}  // namespace quorvex
