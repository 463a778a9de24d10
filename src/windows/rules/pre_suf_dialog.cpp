#include "windows/rules/pre_suf_dialog.h"

#include <QKeyEvent>
#include <QListWidget>

#include "command_ids.h"
#include "dialog_ids/rules.h"
#include "suggest/rules/affix_shortcuts.h"

namespace quorvex {

using namespace dlg::affix_shortcuts;

CPreSufDlg::CPreSufDlg(StringList& shortcuts, QWidget* parent)
    : CDialogExt(dlg::kAffixShortcuts, parent), shortcuts_(shortcuts) {
  SetCaptionIcon(cmd::kPrefixSuffix);
  Bind(kAffix, affix);
  SetItems(kLines, shortcuts_);
  Control(kLines).installEventFilter(this);
  OnUserChange(kLines, [this] { ShowSelectedLine(); });
  OnDoubleClick(kLines, [this] { accept(); });
  OnClick(kAdd, [this] {
    SetAffixShortcut(shortcuts_, GetText(kShortcut), GetText(kAffix));
    SetItems(kLines, shortcuts_);
  });
  OnClick(kDelete, [this] {
    RemoveAffixShortcut(shortcuts_, GetText(kShortcut));
    SetItems(kLines, shortcuts_);
  });
}

void CPreSufDlg::ShowSelectedLine() {
  const QListWidgetItem* row = Control<QListWidget>(kLines).currentItem();
  if (row == nullptr) return;
  const std::string line = FromQt(row->text());
  SetText(kShortcut, ShortcutOfLine(line));
  SetText(kAffix, AffixOfLine(line));
}

void CPreSufDlg::PickByLetter(QChar letter) {
  auto& list = Control<QListWidget>(kLines);
  const auto rows = list.findItems(letter, Qt::MatchStartsWith);
  if (rows.empty()) return;
  list.setCurrentItem(rows.front());
  ShowSelectedLine();
  accept();
}

bool CPreSufDlg::eventFilter(QObject* watched, QEvent* event) {
  if (event->type() == QEvent::KeyPress) {
    const auto& key = static_cast<const QKeyEvent&>(*event);
    const bool is_letter = key.key() >= Qt::Key_A && key.key() <= Qt::Key_Z;
    if (is_letter && !key.modifiers().testAnyFlags(Qt::ControlModifier | Qt::AltModifier)) {
      PickByLetter(QChar(key.key()));
      return true;
    }
  }
  return CDialogExt::eventFilter(watched, event);
}

}  // namespace quorvex
