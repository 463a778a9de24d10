#include "windows/editor/page_box/measure_dialog.h"

#include <QKeyEvent>

#include "dialog_ids/editor_bars.h"

namespace quorvex {

using namespace dlg::measure;

CMeasureDlg::CMeasureDlg(Measure& measure, const MeasureScale& scale,
                         std::function<void()> on_change, QWidget* parent)
    : CDialogExt(dlg::kMeasure, parent),
      measure_(measure),
      before_(measure),
      on_change_(on_change ? std::move(on_change) : [] {}) {
  SetNumber(kInches, static_cast<int>(measure.unit));
  SetText(kValue, measure.ToText());
  OnUserChange(kValue, [this] {
    measure_.SetText(GetText(kValue));
    on_change_();
  });
  for (int unit = kInches; unit <= kSpaces; ++unit) {
    OnUserChange(unit, [this, unit, scale] {
      if (!IsChecked(unit)) return;
      measure_.ConvertTo(static_cast<MeasureUnit>(unit - kInches), scale);
      ShowChange();
    });
  }
  const auto add_spin = [this](int id, Measure::Step step, bool up) {
    Control<QPushButton>(id).setAutoRepeat(true);
    Control<QPushButton>(id).setFocusPolicy(Qt::NoFocus);
    OnClick(id, [this, step, up] { Spin(step, up); });
  };
  add_spin(kCoarseDown, Measure::Step::kCoarse, false);
  add_spin(kCoarseUp, Measure::Step::kCoarse, true);
  add_spin(kFineDown, Measure::Step::kFine, false);
  add_spin(kFineUp, Measure::Step::kFine, true);
  FocusControl(kValue);
}

void CMeasureDlg::reject() {
  measure_ = before_;
  on_change_();
  CDialogExt::reject();
}

void CMeasureDlg::keyPressEvent(QKeyEvent* event) {
  switch (const int key = event->key()) {
    case Qt::Key_Up:
    case Qt::Key_Down:
      return Spin(Measure::Step::kFine, key == Qt::Key_Up);
    case Qt::Key_PageUp:
    case Qt::Key_PageDown:
      return Spin(Measure::Step::kCoarse, key == Qt::Key_PageUp);
    default:
      CDialogExt::keyPressEvent(event);
  }
}

void CMeasureDlg::Spin(Measure::Step step, bool up) {
  measure_.Spin(step, up);
  ShowChange();
}

void CMeasureDlg::ShowChange() {
  SetText(kValue, measure_.ToText());
  on_change_();
}

}  // namespace quorvex
