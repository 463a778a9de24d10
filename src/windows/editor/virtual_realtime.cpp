#include "windows/editor/virtual_realtime.h"

#include <utility>

#include "command_ids.h"
#include "dialog_ids/editor.h"

namespace quorvex {
namespace {

using namespace dlg::virtual_realtime;

}  // namespace

CVRDlg::CVRDlg(QWidget* parent, std::function<void()> give_back_keyboard)
    : CDialogExt(dlg::kVirtualRealtime, parent),
      give_back_keyboard_(std::move(give_back_keyboard)) {
  SetCaptionIcon(cmd::kRealtime);
  setAttribute(Qt::WA_ShowWithoutActivating);
  OnClick(kNextStroke, [this] {
    next_stroke_ = true;
    give_back_keyboard_();
  });
  OnClick(kPause, [this] {
    paused_ = IsChecked(kPause);
    give_back_keyboard_();
  });
  OnClick(kStop, [this] { reject(); });
}

void CVRDlg::Begin() {
  paused_ = true;
  next_stroke_ = stopped_ = false;
  SetChecked(kPause);
  show();
  // The window is placed where no text is about to come, unless the user has anchored it elsewhere.
  if (const QWidget* window = parentWidget(); window && !saved_layout().anchored) {
    move(window->geometry().bottomRight() - rect().bottomRight() - QPoint(40, 60));
  }
  give_back_keyboard_();
}

bool CVRDlg::TakeTurn() { return std::exchange(next_stroke_, false) || !paused_; }

void CVRDlg::done(int result) {
  // The translation asks for this at its next pass, and ends.
  stopped_ = true;
  SaveWindowPosition();
  CDialogExt::done(result);
}

}  // namespace quorvex
