#pragma once

#include <QWidget>
#include <functional>

class QLineEdit;

namespace quorvex {

/// Two arrows that leave the keyboard, and so the caret, in the field beside them.
class TimecodeSpin : public QWidget {
 public:
  /// `step` gets 1 for up and -1 for down, also for the arrow keys in `field`, if there is one.
  TimecodeSpin(QLineEdit* field, std::function<void(int delta)> step);

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  std::function<void(int)> step_;
};

/// Steps the timecode in a field by the unit that stands at the caret of `unit`.
void StepTimecode(QLineEdit& field, const QLineEdit& unit, int delta);

}  // namespace quorvex
