#pragma once

#include <QByteArray>
#include <array>
#include <string>

class QMainWindow;

namespace quorvex {

class CommandRouter;
class CQvxToolBar;

/// The six toolbars of the main window and their places.
class ToolBars {
 public:
  static constexpr int kCount = 6;

  ToolBars(QMainWindow& window, CommandRouter& router);

  CQvxToolBar& operator[](int index) { return *bars_[static_cast<std::size_t>(index)]; }

  /// These restore and save what belongs to the installation: the buttons, and the places of all
  /// bars of the window.
  void Restore();
  void Save();
  /// These load the toolbars from the user's settings, since users may have their own, and store
  /// them there.
  void TakeFromUser();
  void GiveToUser();

  /// Lets the user arrange the toolbars, beginning with the one that was clicked.
  void Customize();

  /// These hide all toolbars for full screen and show those again that were visible.
  void Hide();
  void ShowAgain();

 private:
  QMainWindow& window_;
  std::array<CQvxToolBar*, kCount> bars_;
  std::array<bool, kCount> were_visible_{};
  int clicked_ = 0;
};

}  // namespace quorvex
