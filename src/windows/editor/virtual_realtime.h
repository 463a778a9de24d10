#pragma once

#include <functional>

#include "translation/session/session_host.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// The small window that feeds a notes file to the realtime translation: a stroke at a time, or all
/// of them while "Pause" is off. Closing it ends the translation.
class CVRDlg : public CDialogExt, public ReplayControl {
 public:
  /// `give_back_keyboard` returns the keyboard to the transcript that is being translated.
  CVRDlg(QWidget* parent, std::function<void()> give_back_keyboard);

  /// Shows the controls for a new run, which begins paused.
  void Begin();

  bool TakeTurn() override;
  bool IsStopped() const override { return stopped_; }

  /// Called for OK, Cancel, Escape and the close box.
  void done(int result) override;

 private:
  std::function<void()> give_back_keyboard_;
  bool paused_ = true;
  bool next_stroke_ = false;
  bool stopped_ = false;
};

}  // namespace quorvex
