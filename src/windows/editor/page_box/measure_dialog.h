#pragma once

#include "editor/page_box/measure.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// Edits a length in place, so that a preview can follow each change. Cancel restores the old
/// value.
class CMeasureDlg : public CDialogExt {
 public:
  CMeasureDlg(Measure& measure, const MeasureScale& scale, std::function<void()> on_change,
              QWidget* parent);

  void reject() override;

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  void Spin(Measure::Step step, bool up);
  void ShowChange();

  Measure& measure_;
  const Measure before_;
  std::function<void()> on_change_;
};

}  // namespace quorvex
