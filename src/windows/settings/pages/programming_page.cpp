#include "windows/settings/pages/programming_page.h"

#include <QListWidget>

#include "command_ids.h"
#include "dialog_ids/settings.h"
#include "string_ids/settings.h"

namespace quorvex {

using namespace dlg::programming_page;

CUAdvancedDlg::CUAdvancedDlg(const SheetContext& context)
    : SheetPage(dlg::kProgrammingPage, cmd::kUserSettings, OnEscape::kDropTyped, context) {
  for (int list = 0; list < kSettingsListCount; ++list) {
    auto* row = new QListWidgetItem(ResourceText(str::kListAutoreplacements + list));
    row->setData(Qt::UserRole, list);
    Control<QListWidget>(kLists).addItem(row);
  }
  SetNumber(kLists, 0);
  OnClick(kModify, [this] { EditChosenList(); });
  OnDoubleClick(kLists, [this] { EditChosenList(); });
}

void CUAdvancedDlg::EditChosenList() {
  const QListWidgetItem* row = Control<QListWidget>(kLists).currentItem();
  if (!row) return;
  const auto list = static_cast<SettingsList>(row->data(Qt::UserRole).toInt());
  Exchange([&] { context_.user.EditList(list); });
}

}  // namespace quorvex
