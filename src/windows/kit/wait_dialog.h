#pragma once

#include <QElapsedTimer>
#include <cstdint>
#include <string_view>

#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// The "Please wait" window, shown over the other windows while a long loop runs. They take no
/// commands meanwhile. The loop owns this object and calls Advance. If the work takes only a
/// moment, the window is never shown.
class CWaitDlg : public CDialogExt {
 public:
  CWaitDlg(int caption_id, int text_id, bool can_cancel, QWidget* parent = nullptr);

  void SetRange(std::int64_t low, std::int64_t high);
  /// Shows the progress. False once the user has cancelled.
  bool Advance(std::int64_t position, std::string_view text = {});

  /// Called for Cancel, Escape and the close box. The window stays until the loop has noticed.
  void reject() override;

 private:
  void Appear();
  void Paint();

  bool can_cancel_;
  bool cancelled_ = false;
  std::int64_t low_ = 0;
  std::int64_t high_ = 0;
  QElapsedTimer since_begun_;
  QElapsedTimer since_painted_;
};

}  // namespace quorvex
