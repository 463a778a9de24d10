#pragma once

#include <QObject>
#include <string>

#include "windows/spelling/fields/text_field.h"

class QKeyEvent;

namespace quorvex {

class CDialogExt;

/// Gives a field what it needs for words: automatic replacements, spelling marks, a menu and its
/// keys. It is a child of the field. Keys that the field doesn't use go on to the dialog.
class CKeyEdit : public QObject {
 public:
  explicit CKeyEdit(QWidget& field);

  /// Runs a command of the field's menu.
  void OnCommand(int command);

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override;

 private:
  bool OnKey(const QKeyEvent& event);
  void FollowWord(const QKeyEvent& event);
  void FinishPendingWord();
  void ShowMenu(const QPoint& place);
  CDialogExt* dialog() const;
  bool CanRun(int command) const;

  void ChangeText(int command);
  void Capitalize();
  void AddAccents();
  void AttachAffix();
  void FixSpelling();

  TextField field_;
  QString pending_word_;  ///< what has been typed since the last word ended
  int capitalization_step_ = 0;
};

}  // namespace quorvex
