#pragma once

#include <array>
#include <cstdint>

#include "realtime/status_figures.h"
#include "windows/kit/dialog_ext.h"

class QGridLayout;
class QLabel;
class QProgressBar;

namespace quorvex {

/// The small window that shows how a translation is going.
class CRTStatusDlg : public CDialogExt {
 public:
  explicit CRTStatusDlg(QWidget* parent);

  /// Shows the figures. `level` is that of the first audio channel, with its left side in the low
  /// byte.
  void Show(const StatusFigures& figures, std::uint16_t level);

  void done(int result) override;

 protected:
  void showEvent(QShowEvent* event) override;
  void contextMenuEvent(QContextMenuEvent* event) override;

 private:
  static constexpr int kFigureRows = 5;

  /// Arranges the rows by the user's present settings.
  void RecalcLayout();
  void FitToRows();

  QGridLayout* grid_;
  std::array<QLabel*, kFigureRows + 2> names_;
  std::array<std::array<QLabel*, 2>, kFigureRows> figures_;
  std::array<QProgressBar*, 2> levels_;
  int rows_ = -1;
  bool is_placed_ = false;
  bool needs_fitting_ = false;
};

/// Chooses the rows of this window and of the information bar.
class CRTStatusCfgDlg : public CDialogExt {
 public:
  explicit CRTStatusCfgDlg(QWidget* parent);
};

}  // namespace quorvex
