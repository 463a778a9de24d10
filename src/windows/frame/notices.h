#pragma once

#include <QPointer>
#include <map>

class QWidget;

namespace quorvex {

class CMainFrame;
struct AlertText;

/// Messages that nobody has asked for. They hold nothing up and leave the keyboard where it is:
/// whoever types on without looking up would lose letters, and dismiss them unread with a blank.
class Notices {
 public:
  explicit Notices(CMainFrame& frame) : frame_(frame) {}

  /// Takes the place of the last one of its kind.
  void Show(int kind, const AlertText& alert, bool takes_keyboard = false);

 private:
  CMainFrame& frame_;
  std::map<int, QPointer<QWidget>> open_;
};

}  // namespace quorvex
