#include "windows/kit/pick_lists.h"

#include <QCoreApplication>
#include <QKeyEvent>
#include <QListWidget>
#include <algorithm>

#include "command_ids.h"
#include "core/files/paths.h"
#include "settings/user_set.h"
#include "windows/kit/qt_text.h"

namespace quorvex {
namespace {

constexpr int kPrompt = 1065;
constexpr int kItems = 1188;
constexpr int kUsers = 1319;

}  // namespace

// --- One

CPickDlg::CPickDlg(const std::vector<std::string>& items, int selection, QWidget* parent)
    : CDialogExt(463, parent), selection(selection) {
  SetItems(kItems, items);
  Bind(kItems, this->selection);
  auto& list = Control<QListWidget>(kItems);
  list.installEventFilter(this);
  list.setFocus();
  connect(&list, &QListWidget::itemDoubleClicked, this, [this] { accept(); });
}

void CPickDlg::SetPrompt(std::string_view prompt) {
  SetText(kPrompt, prompt);
  ShowControl(kPrompt, !prompt.empty());
}

bool CPickDlg::eventFilter(QObject* watched, QEvent* event) {
  if (event->type() == QEvent::KeyPress) {
    const auto* key = static_cast<QKeyEvent*>(event);
    const bool is_digit = key->key() >= Qt::Key_0 && key->key() <= Qt::Key_9;
    if (is_digit && !(key->modifiers() & Qt::KeypadModifier)) {
      // Behind the list's own handling, which goes to the row that starts with the digit.
      QMetaObject::invokeMethod(
          this, [this] { accept(); }, Qt::QueuedConnection);
    }
  }
  return CDialogExt::eventFilter(watched, event);
}

// --- Many

CPickMultiDlg::CPickMultiDlg(const std::vector<std::string>& items, std::vector<unsigned> selected,
                             std::string_view prompt, QWidget* parent)
    : CDialogExt(547, parent), selected(std::move(selected)) {
  if (!prompt.empty()) SetText(kPrompt, prompt);
  SetItems(kItems, items);
  auto& list = Control<QListWidget>(kItems);
  for (const unsigned index : this->selected) {
    if (auto* item = list.item(static_cast<int>(index))) item->setSelected(true);
  }
  list.setFocus();
}

void CPickMultiDlg::accept() {
  const auto& list = Control<QListWidget>(kItems);
  selected.clear();
  for (int row = 0; row < list.count(); ++row) {
    if (list.item(row)->isSelected()) selected.push_back(static_cast<unsigned>(row));
  }
  CDialogExt::accept();
}

// --- A user

std::vector<std::filesystem::path> ListUserFiles(const std::filesystem::path& folder) {
  std::vector<std::filesystem::path> files = FindFiles(folder, "*.ini");
  std::erase_if(files, [](const std::filesystem::path& file) {
    return file.filename().string().find("(v3)") != std::string::npos;
  });
  return files;
}

CPickUDlg::CPickUDlg(const std::filesystem::path& folder, QWidget* parent)
    : CDialogExt(264, parent),
      files_(ListUserFiles(folder.empty() ? GetUserSet().ResolveFolder("USER") : folder)) {
  SetCaptionIcon(cmd::kUserSettings);
  auto& list = Control<QListWidget>(kUsers);
  for (const std::filesystem::path& file : files_) list.addItem(PathToQt(file.stem()));
  connect(&list, &QListWidget::itemDoubleClicked, this, [this] { accept(); });
  list.setFocus();
}

void CPickUDlg::setVisible(bool visible) {
  if (visible && !isVisible()) {
    const auto current = std::ranges::find(files_, selected_file.filename(),
                                           [](const auto& file) { return file.filename(); });
    SetNumber(kUsers, current == files_.end() ? 0 : static_cast<int>(current - files_.begin()));
  }
  CDialogExt::setVisible(visible);
}

void CPickUDlg::accept() {
  const int row = GetNumber(kUsers);
  if (row < 0) return;
  selected_file = files_[static_cast<std::size_t>(row)];
  CDialogExt::accept();
}

}  // namespace quorvex
