#include "windows/audio/timecode_spin.h"

#include <QHBoxLayout>
#include <QKeyEvent>
#include <QLineEdit>
#include <QToolButton>

#include "core/time/time_text.h"
#include "windows/kit/qt_text.h"

namespace quorvex {
namespace {

int SignOf(const QLineEdit& field) { return field.text().startsWith('-') ? 1 : 0; }

}  // namespace

TimecodeSpin::TimecodeSpin(QLineEdit* field, std::function<void(int)> step)
    : step_(std::move(step)) {
  auto* row = new QHBoxLayout(this);
  row->setContentsMargins({});
  row->setSpacing(0);
  for (const int delta : {1, -1}) {
    auto* arrow = new QToolButton;
    arrow->setArrowType(delta > 0 ? Qt::UpArrow : Qt::DownArrow);
    arrow->setToolTip(delta > 0 ? tr("Later, by the unit at the caret")
                                : tr("Earlier, by the unit at the caret"));
    arrow->setFocusPolicy(Qt::NoFocus);
    arrow->setAutoRepeat(true);
    connect(arrow, &QToolButton::clicked, this, [this, delta] { step_(delta); });
    row->addWidget(arrow);
  }
  row->addStretch();
  if (field) field->installEventFilter(this);
}

bool TimecodeSpin::eventFilter(QObject* /*watched*/, QEvent* event) {
  if (event->type() != QEvent::KeyPress) return false;
  const int key = static_cast<QKeyEvent*>(event)->key();
  if (key != Qt::Key_Up && key != Qt::Key_Down) return false;
  step_(key == Qt::Key_Up ? 1 : -1);
  return true;
}

void StepTimecode(QLineEdit& field, const QLineEdit& unit, int delta) {
  // Carets are counted from behind the sign, since the sign may appear or vanish with the step.
  const int own_caret = field.cursorPosition() - SignOf(field);
  const std::int64_t ms = ParseTimecodeMs(field.text().toStdString());
  const int caret = unit.cursorPosition() - SignOf(unit) + (ms < 0 ? 1 : 0);
  field.setText(ToQt(FormatTimecode(SpinTimeField(caret, ms, delta))));
  field.setCursorPosition(std::max(own_caret, 0) + SignOf(field));
}

}  // namespace quorvex
