#include "windows/macros/macro_group_dialog.h"

#include <QKeyEvent>
#include <QListWidget>

#include "dialog_ids/macros.h"

namespace quorvex {

using dlg::macro_group::kMembers;

CMacroGroupDlg::CMacroGroupDlg(MacroGroup group, QWidget* parent)
    : CDialogExt(dlg::kMacroGroup, parent), group_(std::move(group)) {
  setWindowTitle(ToQt(group_.name));
  std::vector<AnyText> names;
  for (const MacroGroup::Member& member : group_.members) names.emplace_back(member.name);
  SetItems(kMembers, names);
  SetNumber(kMembers, 0);
  FocusControl(kMembers);
  connect(&Control<QListWidget>(kMembers), &QListWidget::itemClicked, this, [this] { accept(); });
}

int CMacroGroupDlg::command() const {
  const auto row = static_cast<std::size_t>(GetNumber(kMembers));
  return row < group_.members.size() ? group_.members[row].command : 0;
}

void CMacroGroupDlg::keyPressEvent(QKeyEvent* event) {
  if (event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter) return accept();
  CDialogExt::keyPressEvent(event);
}

}  // namespace quorvex
