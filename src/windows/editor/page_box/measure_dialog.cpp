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
  Control(kValue).installEventFilter(this);
  FocusControl(kValue);
}

void CMeasureDlg::reject() {
  measure_ = before_;
  on_change_();
  CDialogExt::reject();
}

bool CMeasureDlg::eventFilter(QObject* watched, QEvent* event) {
  const int key = event->type() == QEvent::KeyPress ? static_cast<QKeyEvent*>(event)->key() : 0;
  if (key == Qt::Key_Up || key == Qt::Key_Down) {
    Spin(Measure::Step::kFine, key == Qt::Key_Up);
  } else if (key == Qt::Key_PageUp || key == Qt::Key_PageDown) {
    Spin(Measure::Step::kCoarse, key == Qt::Key_PageUp);
  } else {
    return CDialogExt::eventFilter(watched, event);
  }
  return true;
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
