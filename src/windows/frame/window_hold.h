#pragma once

#include <QPointer>
#include <QWidget>

namespace quorvex {

/// Keeps a document's window open while a command runs, so that the command finds it again after a
/// dialog. The command itself may close it; what others want waits until the hold has ended.
class WindowHold {
 public:
  enum class Claim {
    kOwnCommand,      ///< of the window: not even its own dialogs close it
    kProgramCommand,  ///< its dialogs may, as when a job is deleted there; other commands may not
  };

  WindowHold(QWidget* window, Claim claim);
  ~WindowHold();
  WindowHold(const WindowHold&) = delete;
  WindowHold& operator=(const WindowHold&) = delete;

  /// For a window that is about to close. True: it has to stay, and is closed again later.
  static bool PutOffClosing(const QWidget& window);

 private:
  bool ForbidsClosing() const;

  QPointer<QWidget> window_;
  Claim claim_;
  int loop_level_;
  WindowHold* outer_;
  bool closes_afterwards_ = false;
};

}  // namespace quorvex
