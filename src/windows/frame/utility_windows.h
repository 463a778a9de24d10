#pragma once

#include <QPointer>
#include <QWidget>
#include <functional>
#include <vector>

namespace quorvex {

/// Small windows beside the documents: realtime status, script list, caption preview and others.
/// Each has a command that shows and hides it.
class UtilityWindows {
 public:
  explicit UtilityWindows(QWidget& main_window) : main_window_(main_window) {}
  ~UtilityWindows();
  UtilityWindows(const UtilityWindows&) = delete;
  UtilityWindows& operator=(const UtilityWindows&) = delete;

  using Make = std::function<QWidget*(QWidget* parent)>;
  void Add(int command, Make make, bool takes_keyboard) {
    windows_.push_back({command, std::move(make), takes_keyboard, {}});
  }

  /// The window of a command; null if it hasn't been shown yet, unless `make` is set.
  QWidget* Get(int command, bool make);
  bool IsShown(int command) const;
  /// Shows or hides a window. One that takes the keyboard is hidden only if it has the keyboard;
  /// otherwise it comes to the front.
  void Toggle(int command);
  /// The next visible window that takes the keyboard, after the one that has it now. Null when it
  /// is the turn of the documents.
  QWidget* Next() const;
  /// Whether the command's key works in this small window. That holds for the commands that show
  /// small windows, and for the one that goes from one window to the next.
  bool HasCommand(const QWidget& window, int command) const;

 private:
  struct Window {
    int command;
    Make make;
    bool takes_keyboard;
    QPointer<QWidget> widget;
  };

  Window* Find(int command);

  QWidget& main_window_;
  std::vector<Window> windows_;
};

}  // namespace quorvex
