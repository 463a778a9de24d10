#pragma once

#include <QWidget>
#include <functional>

class QLineEdit;

namespace quorvex {

/// Two arrow buttons that don't take the keyboard, so the caret stays in the field beside them.
class TimecodeSpin : public QWidget {
 public:
  /// `step` gets 1 for up and -1 for down. If there is a `field`, its arrow keys do the same.
  TimecodeSpin(QLineEdit* field, std::function<void(int delta)> step);

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  std::function<void(int)> step_;
};

/// Steps the timecode in `field` by hours, minutes, seconds or frames, whichever the caret of
/// `unit` stands in.
void StepTimecode(QLineEdit& field, const QLineEdit& unit, int delta);

}  // namespace quorvex
