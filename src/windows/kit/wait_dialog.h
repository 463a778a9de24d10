#pragma once

#include <QElapsedTimer>
#include <cstdint>
#include <string_view>

#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// "Please wait": stays over the other windows, which take no commands, while a long loop runs.
/// That loop owns it and calls Advance. Work that is done at once never shows it.
class CWaitDlg : public CDialogExt {
 public:
  CWaitDlg(int caption_id, int text_id, bool can_cancel, QWidget* parent = nullptr);

  void SetRange(std::int64_t low, std::int64_t high);
  /// False once the user has cancelled.
  bool Advance(std::int64_t position, std::string_view text = {});

  /// Cancel, Esc and the close box: the window stays until the loop has noticed.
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
