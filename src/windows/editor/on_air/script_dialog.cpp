#include "windows/editor/on_air/script_dialog.h"

#include <QApplication>
#include <QClipboard>
#include <QKeyEvent>
#include <QListWidget>
#include <functional>

#include "command_ids.h"
#include "core/files/file_prompts.h"
#include "core/files/paths.h"
#include "dialog_ids/captions.h"
#include "string_ids/realtime.h"
#include "windows/editor/eng_child_frame.h"
#include "windows/frame/main_frame.h"
#include "windows/kit/file_picker.h"

namespace quorvex {
namespace {

using namespace dlg::script_list_manager;

std::optional<std::filesystem::path> PickListFile(CFilePicker::Mode mode,
                                                  const std::filesystem::path& last,
                                                  QWidget* parent) {
  CFilePicker picker(mode, "scl", PathText(last.filename()),
                     mode == CFilePicker::kOpen ? CFilePicker::kFileMustExist : 0U,
                     FindString(str::kScriptListFilter), parent);
  picker.SetFolder("JOB");
  return RunDialog(picker) ? std::optional(picker.GetFilePath()) : std::nullopt;
}

}  // namespace

CScriptDlg::CScriptDlg(CMainFrame& frame, ScriptPlayer& player, QWidget* parent)
    : CDialogExt(dlg::kScriptListManager, parent),
      frame_(frame),
      player_(player),
      list_(player.list()) {
  SetCaptionIcon(cmd::kScriptList);
  Bind(kLeaveOpen, GetUserSet().settings.translation.leave_scripts_open);
  OnUserChange(kLeaveOpen, [this] { StoreValues(); });
  OnUserChange(kEntries, [this] { list_.Select(GetNumber(kEntries)); });
  OnDoubleClick(kEntries, [this] { accept(); });
  OnTranscript(kAdd, &ScriptPlayer::AddItem);
  OnTranscript(kImport, &ScriptPlayer::Import);
  OnClick(kDelete, [this] {
    list_.RemoveSelected();
    ShowList();
  });
  OnClick(kClearAll, [this] {
    list_.Clear();
    ShowList();
  });
  OnClick(kLoad, [this] { Load(); });
  OnClick(kSave, [this] { Save(); });
  Control(kEntries).installEventFilter(this);
  setFocusProxy(&Control(kEntries));
}

void CScriptDlg::OnTranscript(int id, void (ScriptPlayer::*action)(EditSession&)) {
  OnClick(id, [this, action] {
    if (auto* window = dynamic_cast<CEngChildFrame*>(frame_.windows().active()))
      std::invoke(action, player_, window->edit());
    FocusControl(kEntries);
  });
}

void CScriptDlg::ShowList() {
  auto& rows = Control<QListWidget>(kEntries);
  const int selected = list_.selected();
  SetItems(kEntries, list_.entries());
  SetNumber(kEntries, selected);
  rows.scrollToItem(rows.item(selected), QAbstractItemView::PositionAtTop);
}

void CScriptDlg::Load() {
  const auto file = PickListFile(CFilePicker::kOpen, file_, this);
  if (!file || !list_.Load(*file)) return;
  file_ = *file;
  setWindowTitle(ResourceText(str::kScriptList) + PathToQt(file_.stem()));
  list_.Select(0);
  ShowList();
  FocusControl(kEntries);
}

void CScriptDlg::Save() {
  const auto file = PickListFile(CFilePicker::kSave, file_, this);
  if (!file) return;
  ShowExceptionMessage({}, list_.Save(*file));
}

bool CScriptDlg::eventFilter(QObject* watched, QEvent* event) {
  const bool is_list_key = watched == FindControl(kEntries) && event->type() == QEvent::KeyPress;
  if (is_list_key && HandleListKey(*static_cast<QKeyEvent*>(event))) return true;
  return CDialogExt::eventFilter(watched, event);
}

bool CScriptDlg::HandleListKey(const QKeyEvent& key) {
  if (key.key() == Qt::Key_F12 && key.modifiers() == Qt::NoModifier) {
    reject();
    return true;
  }
  if (!key.modifiers().testFlag(Qt::ControlModifier)) return false;
  switch (key.key()) {
    case Qt::Key_Up:
      list_.SwapSelectedWith(list_.selected() - 1);
      break;
    case Qt::Key_Down:
      list_.SwapSelectedWith(list_.selected() + 1);
      break;
    case Qt::Key_Home:
      list_.SwapSelectedWith(0);
      break;
    case Qt::Key_End:
      list_.SwapSelectedWith(list_.size() - 1);
      break;
    case Qt::Key_C:
      QApplication::clipboard()->setText(ToQt(list_.ToText()));
      break;
    default:
      return false;
  }
  ShowList();
  return true;
}

void CScriptDlg::accept() {
  player_.OpenSelectedItem();
  reject();
}

void CScriptDlg::reject() {
  if (!IsChecked(kLeaveOpen)) Hide();
  frame_.activateWindow();
  if (ChildFrame* window = frame_.windows().active()) frame_.windows().Activate(*window);
}

void CScriptDlg::closeEvent(QCloseEvent* /*event*/) { Hide(); }

void CScriptDlg::Hide() {
  SaveWindowPosition();
  hide();
}

void CScriptDlg::showEvent(QShowEvent* event) {
  ShowValues();
  ShowList();
  CDialogExt::showEvent(event);
}

}  // namespace quorvex
