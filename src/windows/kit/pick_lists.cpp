#include "windows/kit/pick_lists.h"

#include <QCoreApplication>
#include <QKeyEvent>
#include <QListWidget>
#include <QScrollBar>
#include <algorithm>

#include "command_ids.h"
#include "core/files/file_prompts.h"
#include "core/files/paths.h"
#include "dialog_ids/kit.h"
#include "settings/user_set.h"
#include "string_ids/settings.h"
#include "windows/kit/qt_text.h"

namespace quorvex {

// --- One

CPickDlg::CPickDlg(const std::vector<std::string>& items, int selection, QWidget* parent)
    : CDialogExt(dlg::kPickOne, parent), selection(selection) {
  SetItems(dlg::pick_one::kItems, items);
  Bind(dlg::pick_one::kItems, this->selection);
  auto& list = Control<QListWidget>(dlg::pick_one::kItems);
  // The list is made wide enough for its rows, since two similar rows often differ only at their
  // end.
  constexpr int kWidestRow = 80;
  const int widest = kWidestRow * list.fontMetrics().averageCharWidth();
  const int margins = list.verticalScrollBar()->sizeHint().width() + 2 * list.frameWidth();
  list.setMinimumWidth(
      std::max(list.minimumWidth(), std::min(list.sizeHintForColumn(0), widest) + margins));
  list.installEventFilter(this);
  list.setFocus();
  connect(&list, &QListWidget::itemDoubleClicked, this, [this] { accept(); });
}

void CPickDlg::SetPrompt(std::string_view prompt) {
  SetText(dlg::pick_one::kPrompt, prompt);
  ShowControl(dlg::pick_one::kPrompt, !prompt.empty());
}

bool CPickDlg::eventFilter(QObject* watched, QEvent* event) {
  if (event->type() == QEvent::KeyPress) {
    const auto* key = static_cast<QKeyEvent*>(event);
    const bool is_digit = key->key() >= Qt::Key_0 && key->key() <= Qt::Key_9;
    if (is_digit && !(key->modifiers() & Qt::KeypadModifier)) {
      // Queued, because the list itself handles the digit first and goes to the row that begins
      // with it.
      QMetaObject::invokeMethod(
          this, [this] { accept(); }, Qt::QueuedConnection);
    }
  }
  return CDialogExt::eventFilter(watched, event);
}

// --- Many

CPickMultiDlg::CPickMultiDlg(const std::vector<std::string>& items, std::vector<unsigned> selected,
                             std::string_view prompt, QWidget* parent)
    : CDialogExt(dlg::kPickMany, parent), selected(std::move(selected)) {
  if (!prompt.empty()) SetText(dlg::pick_many::kPrompt, prompt);
  SetItems(dlg::pick_many::kItems, items);
  auto& list = Control<QListWidget>(dlg::pick_many::kItems);
  for (const unsigned index : this->selected) {
    if (auto* item = list.item(static_cast<int>(index))) item->setSelected(true);
  }
  list.setFocus();
}

void CPickMultiDlg::accept() {
  const auto& list = Control<QListWidget>(dlg::pick_many::kItems);
  selected.clear();
  for (int row = 0; row < list.count(); ++row) {
    if (list.item(row)->isSelected()) selected.push_back(static_cast<unsigned>(row));
  }
  CDialogExt::accept();
}

// --- A user

/// The folder in which an earlier version of the program has its users; empty when none was
/// installed.
static std::string OlderUsersFolder() {
  return GetUserSet().profile.ReadText(Profile::kUserInfo, "MainDirectory");
}

CPickUDlg::CPickUDlg(std::vector<std::filesystem::path> users, QWidget* parent)
    : CDialogExt(dlg::kPickUser, parent), files_(std::move(users)) {
  SetCaptionIcon(cmd::kUserSettings);
  auto& list = Control<QListWidget>(dlg::pick_user::kUsers);
  for (const std::filesystem::path& file : files_) list.addItem(PathToQt(file.stem()));
  if (!OlderUsersFolder().empty()) list.addItem(ToQt(LoadResString(str::kImportOldUser)));
  connect(&list, &QListWidget::itemDoubleClicked, this, [this] { accept(); });
  list.setFocus();
}

void CPickUDlg::setVisible(bool visible) {
  if (visible && !isVisible()) {
    const auto current = std::ranges::find(files_, selected_file.filename(),
                                           [](const auto& file) { return file.filename(); });
    SetNumber(dlg::pick_user::kUsers,
              current == files_.end() ? 0 : static_cast<int>(current - files_.begin()));
  }
  CDialogExt::setVisible(visible);
}

void CPickUDlg::accept() {
  const int row = GetNumber(dlg::pick_user::kUsers);
  if (row < 0) return;
  if (row == std::ssize(files_)) {
    return ShowExceptionMessage({},
                                GetUserSet().ImportLegacyUserFile(StoredPath(OlderUsersFolder())));
  }
  selected_file = files_[static_cast<std::size_t>(row)];
  CDialogExt::accept();
}

}  // namespace quorvex
