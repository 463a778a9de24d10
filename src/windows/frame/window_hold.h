#pragma once

#include <QPointer>
#include <QWidget>

namespace quorvex {

/// Keeps a document's window open while a command runs, so that the command finds it again after a
/// dialog. The command itself may close it; what others want waits until the hold has ended.
class WindowHold {
 public:
  enum class Claim {
    kOwnCommand,  ///< a command of the window: not even its own dialogs can close the window
    /// A command of the program: its dialogs can close the window, for example by deleting the job,
    /// but other commands can't.
    kProgramCommand,
  };

  WindowHold(QWidget* window, Claim claim);
  ~WindowHold();
  WindowHold(const WindowHold&) = delete;
  WindowHold& operator=(const WindowHold&) = delete;

  /// Called when a window is about to close. If it returns true, the window must stay open now and
  /// will be closed when the command has ended.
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
