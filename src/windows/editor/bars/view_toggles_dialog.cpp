#include "windows/editor/bars/view_toggles_dialog.h"

#include "command_ids.h"
#include "dialog_ids/editor_bars.h"
#include "settings/user_set.h"
#include "windows/frame/command_router.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/services/display_setup.h"
#include "windows/frame/tool_bar.h"
#include "windows/frame/tool_bars.h"
#include "windows/kit/font_picker.h"

namespace quorvex {
namespace {

using namespace dlg::view_toggles;

CQvxToolBar& Toolbar(CMainFrame& frame, int index) {
  return *frame.findChild<CQvxToolBar*>("ToolBar" + QString::number(index + 1));
}

}  // namespace

CToggleViewDlg::CToggleViewDlg(CMainFrame& frame, QWidget* parent)
    : CDialogExt(dlg::kViewToggles, parent), frame_(frame) {
  SetCaptionIcon(cmd::kViewToggles);
  UserSettings& settings = GetUserSet().settings;
  DisplaySettings& display = settings.display;
  AddSetting(kStatusBar, display.status_bar);
  AddSetting(kDocumentTabs, display.doc_tab);
  AddSetting(kParagraphBar, display.pgh_bar);
  AddSetting(kRuler, display.ruler);
  AddCommand(kNoteBar, cmd::kNoteBar, &display.steno_window);
  AddCommand(kStatistics, cmd::kRealtimeStatus);
  AddCommand(kCaptionPreview, cmd::kCaptionPreview);
  AddCommand(kScriptList, cmd::kScriptList);
  AddCommand(kSeating, cmd::kSeating);
  AddCommand(kConnections, cmd::kConnections);
  AddSetting(kInfoBar, display.info_bar);
  AddSetting(kSuggestions, display.plivane);
  AddSetting(kPopUp, display.plivane_popup);
  AddSetting(kNumbers, settings.keyboard.plivane_numbers);
  AddSetting(kHotkeys, display.plivane_hotkeys);
  AddSetting(kInfoStatistics, display.info_tran_stats);
  AddSetting(kBriefs, settings.translation.show_briefs);
  AddSetting(kWaveform, display.info_waveform);
  SetNumber(kDelay, display.plivane_delay);
  OnUserChange(kDelay, [this, &display] { display.plivane_delay = GetNumber(kDelay); });
  AddToolbars();
  AddSetupButtons();
}

void CToggleViewDlg::AddCommand(int id, int command, bool* fallback) {
  const CommandState state = frame_.router().GetState(command);
  if (!state.enabled && fallback) return AddSetting(id, *fallback);
  SetChecked(id, state.is_on.value_or(false));
  EnableControl(id, state.enabled);
  OnUserChange(id, [this, id, command] {
    if (frame_.router().GetState(command).is_on == IsChecked(id)) return;
    // For some small windows, the command only moves the keyboard there if they are open. So they
    // are hidden directly.
    QWidget* window = frame_.GetUtilityWindow(command);
    if (window && !IsChecked(id)) return window->hide();
    frame_.router().Run(command);
    activateWindow();
  });
}

void CToggleViewDlg::AddSetting(int id, bool& setting) {
  SetChecked(id, setting);
  OnUserChange(id, [this, id, &setting] {
    setting = IsChecked(id);
    Apply();
  });
}

void CToggleViewDlg::AddToolbars() {
  for (int i = 0; i < ToolBars::kCount; ++i) {
    SetChecked(kFirstToolbar + i, !Toolbar(frame_, i).isHidden());
    OnChange(kFirstToolbar + i, [this, i] {
      Toolbar(frame_, i).setVisible(IsChecked(kFirstToolbar + i));
      GetUserSet().settings.display.tools[i] = Toolbar(frame_, i).SaveLayout();
    });
  }
  OnClick(kAllOff, [this] {
    for (int i = 0; i < ToolBars::kCount; ++i) SetChecked(kFirstToolbar + i, false);
  });
}

void CToggleViewDlg::AddSetupButtons() {
  OnClick(kFont, [this] {
    FontEntry& font = GetUserSet().settings.display.info_font;
    font = ChooseFont(this, font, FontUse::kWindow).value_or(font);
    Apply();
  });
  EnableControl(kStatisticsSetup, FindService<StatisticsSetup>() != nullptr);
  OnClick(kStatisticsSetup, [this] {
    FindService<StatisticsSetup>()->SetUpStatistics(this);
    Apply();
  });
  EnableControl(kBriefSetup, FindService<BriefSetup>() != nullptr);
  OnClick(kBriefSetup, [this] {
    FindService<BriefSetup>()->SetUpBriefs(this);
    SetChecked(kBriefs, GetUserSet().settings.translation.show_briefs);
    Apply();
  });
}

void CToggleViewDlg::Apply() {
  // ApplySettings makes the toolbars anew from the settings, which normally learn of changes to
  // them only when the program ends. So they are stored first.
  for (int i = 0; i < ToolBars::kCount; ++i) {
    GetUserSet().settings.display.tools[i] = Toolbar(frame_, i).SaveLayout();
  }
  frame_.ApplySettings();
}

}  // namespace quorvex
