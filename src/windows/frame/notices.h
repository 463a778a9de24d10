#pragma once

#include <QPointer>
#include <map>

class QWidget;

namespace quorvex {

class CMainFrame;
struct AlertText;

/// Messages that the user hasn't asked for. They don't hold anything up and don't take the
/// keyboard: users who type without looking up would lose letters, and would close the message
/// unread with a blank.
class Notices {
 public:
  explicit Notices(CMainFrame& frame) : frame_(frame) {}

  /// Shows a message in place of the last one of the same `kind`.
  void Show(int kind, const AlertText& alert, bool takes_keyboard = false);

 private:
  CMainFrame& frame_;
  std::map<int, QPointer<QWidget>> open_;
};

}  // namespace quorvex
