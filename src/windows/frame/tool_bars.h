#pragma once

#include <QByteArray>
#include <array>
#include <string>

class QMainWindow;

namespace quorvex {

class CommandRouter;
class CQvxToolBar;

/// The six toolbars of the main window and where they stand.
class ToolBars {
 public:
  static constexpr int kCount = 6;

  ToolBars(QMainWindow& window, CommandRouter& router);

  CQvxToolBar& operator[](int index) { return *bars_[static_cast<std::size_t>(index)]; }

  /// What this installation keeps: the buttons, and the places of all bars of the window.
  void Restore();
  void Save();
  /// Users may have toolbars of their own.
  void TakeFromUser();
  void GiveToUser();

  /// Lets the user arrange them, beginning with the one that he has clicked.
  void Customize();

  /// For full screen; the second call shows again what was visible.
  void Hide();
  void ShowAgain();

 private:
  QMainWindow& window_;
  std::array<CQvxToolBar*, kCount> bars_;
  std::array<bool, kCount> were_visible_{};
  int clicked_ = 0;
};

}  // namespace quorvex
