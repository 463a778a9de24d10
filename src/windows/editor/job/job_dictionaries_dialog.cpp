#include "windows/editor/job/job_dictionaries_dialog.h"

#include <QKeyEvent>
#include <QShortcut>
#include <QTreeWidget>

#include "command_ids.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/text/chars.h"
#include "dialog_ids/editor_bars.h"
#include "document/document_registry.h"
#include "settings/files/unsaved_settings.h"
#include "settings/user_set.h"
#include "string_ids/core.h"
#include "string_ids/dictionary.h"
#include "windows/frame/services/main_dictionary.h"
#include "windows/kit/file_picker.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;
using namespace dlg::job_dictionaries;

constexpr int kMainRow = 0;
constexpr int kJobRow = 1;

fs::path MainFile() {
  return GetUserSet().ResolveFolder("DIXMAIN", GetUserSet().settings.general.main_dictionary);
}

QString RowName(int row) {
  if (row == kMainRow) return "Main";
  if (row == kJobRow) return "Job";
  return row <= kDictionaryPlaces ? QString::number(row - kJobRow) : QString();
}

/// Whether a file can be added to the list. The file of a new dictionary is made here, since no
/// translation would find it otherwise. When this returns false, the user has been told why.
bool MayList(const fs::path& file) {
  if (IsMainDictionaryName(file)) {
    ShowAlert(str::kMainDictionaryNotAllowed);
    return false;
  }
  if (PathExists(file)) return true;
  DixRegistry& dictionaries = DocumentRegistry::Get().dictionaries;
  DixRegistry::Lease made = dictionaries.Open(file);
  if (!made) return false;
  const bool saved = made->SaveDictionary();
  dictionaries.Close(made);
  return saved;
}

/// Puts another main dictionary in force. Strokes are translated even while a dictionary is being
/// loaded or saved, so both are kept open meanwhile and the exchange itself takes no time. If the
/// new one can't be opened, nothing changes.
void ExchangeMainDictionary(const fs::path& file) {
  DixRegistry& dictionaries = DocumentRegistry::Get().dictionaries;
  DixRegistry::Lease next = dictionaries.Open(file);
  if (!next) return;
  DixRegistry::Lease old = dictionaries.FindOpen(MainFile());
  auto* main = FindService<MainDictionary>();
  if (main) main->CloseMainDictionary();
  GetUserSet().SetNamedFolder("DIXMAIN", file, GetUserSet().settings.general.main_dictionary);
  if (main) main->OpenMainDictionary();
  dictionaries.Close(next);
  if (old) dictionaries.Close(old);
  // A job that goes on after a crash is written with the same dictionary.
  KeepUnsavedSettings(GetUserSet());
}

}  // namespace

CJobDixDlg::CJobDixDlg(Mode mode, QWidget* parent, DictionaryList given)
    : CDialogExt(dlg::kJobDictionaries, parent), entries(std::move(given)) {
  SetCaptionIcon(cmd::kOpenDictionary);
  ShowControl(kOpenAll, mode == kChooseAndOpen);
  ShowControl(kBrowse, mode == kChooseAndOpen);
  OnClick(kOpenAll, [this] { done(kOpenAllWanted); });
  OnClick(kBrowse, [this] { done(kBrowseWanted); });
  OnDoubleClick(kList, [this] { accept(); });
  OnUserChange(kList, [this] { ShowSelected(); });
  OnUserChange(kUse, [this] {
    entries[selected_row() - kJobRow].use = IsChecked(kUse);
    ShowChange(selected_row());
  });
  OnClick(kAdd, [this] { Add(); });
  OnClick(kChange, [this] { Change(); });
  OnClick(kRemove, [this] {
    entries[selected_row() - kJobRow].name.clear();
    ShowChange(selected_row());
  });
  OnClick(kMoveUp, [this] { MoveTo(selected_row() - 1); });
  OnClick(kMoveDown, [this] { MoveTo(selected_row() + 1); });
  Control(kList).installEventFilter(this);
  AddRowKeys();
}

void CJobDixDlg::AddRowKeys() {
  for (int row = kMainRow; row <= kDictionaryPlaces; ++row) {
    for (const char* modifier : {"Alt+", "Ctrl+"}) {
      connect(new QShortcut(QKeySequence(modifier + RowName(row).left(1)), this),
              &QShortcut::activated, this, [this, row] { Fill(row); });
    }
  }
}

void CJobDixDlg::setVisible(bool visible) {
  if (visible) {
    if (std::ssize(entries) < kDictionaryPlaces) {
      entries.resize(kDictionaryPlaces);
      changed = true;
    }
    Fill(kMainRow);
  }
  CDialogExt::setVisible(visible);
}

int CJobDixDlg::selected_row() const { return std::max(GetNumber(kList), kMainRow); }

void CJobDixDlg::Fill(int selected) {
  auto& list = Control<QTreeWidget>(kList);
  const auto show = [&list](int row, const QString& name) {
    QTreeWidgetItem* item = list.topLevelItem(row);
    if (!item) item = new QTreeWidgetItem(&list, {RowName(row)});
    item->setText(1, name);
  };
  fs::path main = MakeRelativePath(MainFile(), GetUserSet().ResolveFolder("JOB"));
  show(kMainRow, PathToQt(main.replace_extension()));
  int row = kJobRow;
  for (const JobDictionaryRef& entry : entries) {
    const QString name = NameToQt(entry.name);
    show(row++, entry.use || name.isEmpty() ? name : '<' + name + '>');
  }
  SetNumber(kList, selected);
  ShowSelected();
  FocusControl(kList);
}

void CJobDixDlg::ShowChange(int selected) {
  changed = true;
  Fill(selected);
}

void CJobDixDlg::ShowSelected() {
  const bool is_entry = selected_row() != kMainRow;
  SetChecked(kUse, !is_entry || entries[selected_row() - kJobRow].use);
  EnableControl(kUse, is_entry);
  EnableControl(kRemove, is_entry);
}

std::vector<fs::path> CJobDixDlg::PickFiles(const fs::path& folder, bool several) {
  const unsigned flags = CFilePicker::kCreatePrompt | CFilePicker::kNothingSelected |
                         (several ? CFilePicker::kAllowMultiSelect : 0u);
  CFilePicker picker(CFilePicker::kOpen, "dix", {}, flags, FindString(str::kDictionaryFilter),
                     this);
  picker.SetFolder(PathText(folder));
  if (!RunDialog(picker)) return {};
  std::vector<fs::path> files = picker.GetFilePaths();
  for (fs::path& file : files) {
    if (ToLowerCase(PathText(file.extension())) != ".dix") file += ".dix";
  }
  return files;
}

void CJobDixDlg::Add() {
  for (const fs::path& file : PickFiles(GetUserSet().ResolveFolder("DIX"), true)) {
    if (!MayList(file)) return;
    ShowChange(AddDictionary(entries, file) + kJobRow);
  }
}

void CJobDixDlg::Change() {
  const int row = selected_row();
  for (const fs::path& file : PickFiles(GetDictionaryFolder(row - kJobRow), false)) {
    if (row == kMainRow) {
      ExchangeMainDictionary(file);
    } else if (MayList(file)) {
      PutDictionary(entries, row - kJobRow, file);
    }
    ShowChange(row);
  }
}

void CJobDixDlg::MoveTo(int row) {
  const int from = selected_row();
  if (from == kMainRow || row == from || row < kJobRow || row > std::ssize(entries)) return;
  SwapDictionaries(entries, from - kJobRow, row - kJobRow);
  ShowChange(row);
}

bool CJobDixDlg::MoveByKey(const QKeyEvent& key) {
  const std::pair<int, int> targets[] = {{Qt::Key_Up, selected_row() - 1},
                                         {Qt::Key_Down, selected_row() + 1},
                                         {Qt::Key_Home, kJobRow},
                                         {Qt::Key_End, static_cast<int>(entries.size())}};
  for (const auto& [code, row] : targets) {
    if (key.key() != code || !(key.modifiers() & Qt::ControlModifier)) continue;
    MoveTo(row);
    return true;
  }
  return false;
}

bool CJobDixDlg::eventFilter(QObject* watched, QEvent* event) {
  if (event->type() == QEvent::KeyPress && MoveByKey(*static_cast<QKeyEvent*>(event))) return true;
  return CDialogExt::eventFilter(watched, event);
}

}  // namespace quorvex
