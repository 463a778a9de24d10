#include "windows/frame/list_file_dialog.h"

#include <QKeyEvent>
#include <QListWidget>
#include <optional>

#include "command_ids.h"
#include "core/files/paths.h"
#include "dialog_ids/lists.h"
#include "document/document_registry.h"
#include "settings/user_set.h"
#include "string_ids/settings.h"
#include "windows/frame/main_frame.h"
#include "windows/kit/hidden_dialog.h"

namespace quorvex {

namespace id = dlg::list_file;

namespace {

std::optional<int> RowAfterKey(int key, int row, int count) {
  constexpr int kPage = 10;
  switch (key) {
    case Qt::Key_PageUp:
      return row - kPage;
    case Qt::Key_PageDown:
      return row + kPage;
    case Qt::Key_Home:
      return 0;
    case Qt::Key_End:
      return count - 1;
    case Qt::Key_Up:
      return row - 1;
    case Qt::Key_Down:
      return row + 1;
    default:
      return std::nullopt;
  }
}

}  // namespace

std::filesystem::path ListFilePath(std::string_view name) {
  return GetUserSet().ResolveFolder("LIST", GetFileBaseName(name) + ".qvx");
}

CListDlg::CListDlg(std::string_view list_name, const AnyText& description, QWidget* parent)
    : CDialogExt(dlg::kListFile, parent), path_(ListFilePath(list_name)) {
  QString title = ResourceText(str::kListFile) + NameToQt(GetFileBaseName(list_name));
  if (!description.Exact().isEmpty()) title += " (" + description.Exact() + ")";
  setWindowTitle(title);
  SetCaptionIcon(cmd::kFillInBlanks);
  if (const ChildFrame* window = GetMainFrame() ? GetMainFrame()->windows().active() : nullptr) {
    KeepClearOf(window->GetCaretLine());
  }

  if (PathExists(path_)) EnableControl(id::kAdd, OpenFile());
  if (file_) entries_ = ListEntries(*file_);
  FillList();

  OnUserChange(id::kText, [this] { SelectTyped(); });
  OnUserChange(id::kEntries, [this] { SetText(id::kText, ""); });
  OnDoubleClick(id::kEntries, [this] {
    SetText(id::kText, "");
    accept();
  });
  OnClick(id::kAdd, [this] { Add(); });
  OnClick(id::kSort, [this] {
    entries_.Sort();
    FillList();
  });
  OnClick(id::kDetails, [this] {
    if (selected()) RunDialog(CHiddenDlg(ListEntryDetails(*selected()), this));
  });
  OnClick(id::kBack, [this] { done(kBack); });
  OnClick(id::kNext, [this] { done(kNext); });
  OnClick(id::kEdit, [this] { done(kEditList); });
  Control(id::kText).installEventFilter(this);
  FocusControl(id::kText);
}

CListDlg::~CListDlg() {
  if (file_) DocumentRegistry::Get().transcripts.Close(file_);
}

/// Opens the list file. True when entries can be added to it.
bool CListDlg::OpenFile() {
  if (!file_) file_ = DocumentRegistry::Get().transcripts.Open(path_);
  return file_ && !file_->IsSavingDisabled();
}

void CListDlg::FillList() {
  std::vector<AnyText> rows;
  for (const std::u16string& entry : entries_.all()) rows.emplace_back(ShownListEntry(entry));
  SetItems(id::kEntries, rows);
  SetNumber(id::kEntries, 0);
}

bool CListDlg::SelectTyped() {
  const QString typed = ToQt(GetWideText(id::kText));
  const auto& list = Control<QListWidget>(id::kEntries);
  int found = -1;
  for (int row = 0; row < list.count(); ++row) {
    if (!list.item(row)->text().startsWith(typed, Qt::CaseInsensitive)) continue;
    const QString name = ToQt(ListEntryName(entries_.all()[static_cast<std::size_t>(row)]));
    const bool is_whole = name.size() == typed.size();
    if (found == -1 || is_whole) found = row;
    if (is_whole) break;
  }
  SetNumber(id::kEntries, found);
  return found != -1;
}

const std::u16string* CListDlg::selected() const {
  const auto row = static_cast<std::size_t>(GetNumber(id::kEntries));
  return row < entries_.all().size() ? &entries_.all()[row] : nullptr;
}

void CListDlg::Add() {
  const std::u16string entry = GetWideText(id::kText);
  if (!entry.empty() && OpenFile()) {
    const int row = entries_.Add(entry, *file_);
    FillList();
    SetText(id::kText, ListEntryName(entry));
    SetNumber(id::kEntries, row);
  }
  FocusControl(id::kText);
}

void CListDlg::accept() {
  Text = GetWideText(id::kText);
  // The selected entry is kept if it begins with the typed text. Otherwise an earlier entry with
  // the same beginning could take the place of one that was just added.
  const bool is_chosen = selected() && ShownListEntry(*selected()).starts_with(Text);
  if (is_chosen || (!Text.empty() && SelectTyped())) Text = *selected();
  CDialogExt::accept();
}

bool CListDlg::eventFilter(QObject* watched, QEvent* event) {
  if (event->type() == QEvent::KeyPress) {
    const auto count = static_cast<int>(entries_.all().size());
    const int key = static_cast<QKeyEvent*>(event)->key();
    if (const std::optional<int> row = RowAfterKey(key, GetNumber(id::kEntries), count)) {
      SetText(id::kText, "");
      SetNumber(id::kEntries, *row >= 0 && *row < count ? *row : -1);
      return true;
    }
  }
  return CDialogExt::eventFilter(watched, event);
}

}  // namespace quorvex
