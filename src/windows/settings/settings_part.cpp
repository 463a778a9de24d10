#include "windows/settings/settings_part.h"

#include <QApplication>
#include <QTimer>

#include "command_ids.h"
#include "core/prompts.h"
#include "settings/files/unsaved_settings.h"
#include "string_ids/frame.h"
#include "string_ids/settings.h"
#include "windows/editor/editor_commands.h"
#include "windows/frame/command_router.h"
#include "windows/frame/window_hold.h"
#include "windows/kit/font_picker.h"
#include "windows/settings/format/advanced_paragraph_dialog.h"
#include "windows/settings/format/paragraphs_page.h"
#include "windows/settings/pages/display_page.h"
#include "windows/settings/user/transfer_dialog.h"
#include "windows/settings/user/user_page.h"
#include "windows/settings/user_info.h"

namespace quorvex {
namespace {

QWidget* TopWindow(CMainFrame& frame) {
  QWidget* dialog = QApplication::activeModalWidget();
  return dialog ? dialog : &frame;
}

SheetContext MakeContext(CMainFrame& frame, ChildFrame* window) {
  return {frame, GetUserSet(), GetSettingsDialogs(frame.services()),
          dynamic_cast<CEngChildFrame*>(window)};
}

void RunUserSettings(CMainFrame& frame, SettingsPage page, QWidget* parent, bool by_command) {
  SheetContext context = MakeContext(frame, frame.windows().active());
  context.opened_by_command = by_command;
  const WindowHold hold(context.transcript_window, WindowHold::Claim::kOwnCommand);
  CUserInfo sheet(context, page, parent ? parent : &frame);
  RunDialog(sheet);
  frame.ApplySettings();
  if (sheet.result() == CUDataDlg::kWizardWanted) frame.router().Run(cmd::kDocumentWizard);
  if (const CEngDoc* document = context.transcript()) document->SyncSession();
}

/// Edits how one transcript window looks. The changes are only for this window, unless the user
/// wants to keep them.
void EditDisplayProperties(CMainFrame& frame, CEngChildFrame& window) {
  const ColorScheme before = window.active_view().screen().scheme();
  ColorScheme scheme = before;
  DialogSheet sheet(&frame);
  sheet.setWindowTitle(CommandName(cmd::kDisplay));
  sheet.AddPage<CUDispDlg>(MakeContext(frame, &window), scheme);
  if (!RunDialog(sheet)) return ShowInScheme(window, before);
  if (ShowAlert(str::kKeepDisplayChanges, Buttons::kYesNo) != Answer::kYes) return;
  GetUserSet().settings.display.scheme = scheme;
  frame.ApplySettings();
}

void EditParagraphSettings(CMainFrame& frame, CEngChildFrame& window) {
  DialogSheet sheet(&frame);
  sheet.setWindowTitle(CommandName(cmd::kLabelSettings));
  // Changes take effect at once, so there is nothing to cancel.
  sheet.ShowControl(dlg::kCancel, false);
  sheet.AddPage<CPghSetDlg>(MakeContext(frame, &window));
  RunDialog(sheet);
  window.transcript()->SyncSession();
}

class Editor final : public SettingsEditor {
 public:
  explicit Editor(CMainFrame& frame) : frame_(frame) {}

  void EditUserSettings(SettingsPage page, QWidget* parent) override {
    RunUserSettings(frame_, page, parent, false);
  }
  void EditParagraphFormat(CEngDoc* document, int format, QWidget* parent) override {
    EditParagraphData(MakeContext(frame_, nullptr), EditedFormat(GetUserSet(), document), format,
                      parent ? parent : &frame_);
    if (document) document->SyncSession();
  }

 private:
  CMainFrame& frame_;
};

void ConnectHooks(CMainFrame& frame) {
  SettingsHooks& hooks = GetUserSet().hooks;
  hooks.choose_font = [&frame](const FontEntry& preset) {
    return ChooseFont(TopWindow(frame), preset);
  };
  hooks.choose_parts = [&frame](PartSet present) -> std::optional<std::pair<PartSet, bool>> {
    CUsrIODlg dialog(CUsrIODlg::kImport, present, TopWindow(frame));
    if (!RunDialog(dialog)) return std::nullopt;
    return std::pair(dialog.parts, dialog.merge);
  };
}

void LayOutAnew(CEngDoc& document) {
  document.OnSettingsChanged();
  document.UpdateAllViews(UpdateHint::kLayout);
}

void FollowSettings(CMainFrame& frame) {
  auto* const keeping = new QTimer(&frame);
  keeping->setSingleShot(true);
  keeping->setInterval(std::chrono::seconds(2));
  keeping->callOnTimeout([] { KeepUnsavedSettings(GetUserSet()); });
  QObject::connect(&frame, &CMainFrame::SettingsChanged, keeping, qOverload<>(&QTimer::start));
  QObject::connect(&frame, &CMainFrame::UserLoaded, [&frame] {
    for (ChildFrame* child : frame.windows().all()) {
      auto* window = dynamic_cast<CEngChildFrame*>(child);
      if (!window || !window->transcript()) continue;
      LayOutAnew(*window->transcript());
      ShowInScheme(*window, GetUserSet().settings.display.scheme);
    }
  });
  // A changed setting lays a transcript out anew only if it affects that: counting the pages of a
  // long one takes too long to do it at every click on a check box.
  QObject::connect(&frame, &CMainFrame::SettingsChanged, [&frame] {
    for (ChildFrame* window : frame.windows().all()) {
      CEngDoc* const document = window->transcript();
      if (document && document->print_command_format() != GetUserSet().PrintCommandFormat()) {
        LayOutAnew(*document);
      }
    }
  });
  QObject::connect(&frame, &CMainFrame::SettingsChanged, [&frame, shown = std::string()]() mutable {
    const std::string& name = GetUserSet().settings.general.user_name;
    if (std::exchange(shown, name) == name) return;
    frame.setWindowTitle(ResourceText(str::kMainTitle) + NameToQt(name));
  });
}

}  // namespace

void AddSettingsPart(CMainFrame& frame) {
  ConnectHooks(frame);
  FollowSettings(frame);
  frame.services().Offer<SettingsEditor>(frame.services().Keep<Editor>(frame));
  frame.commands().On(cmd::kUserSettings,
                      [&frame] { RunUserSettings(frame, SettingsPage::kUser, &frame, true); });
  EditorCommands editor(frame);
  editor.On(cmd::kDisplay,
            [&frame](CEngChildFrame& window) { EditDisplayProperties(frame, window); });
  editor.On(cmd::kLabelSettings,
            [&frame](CEngChildFrame& window) { EditParagraphSettings(frame, window); });
}

}  // namespace quorvex
