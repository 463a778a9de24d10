#include "windows/editor/on_air/control_panel.h"

#include "command_ids.h"
#include "dialog_ids/captions.h"
#include "realtime/outputs.h"
#include "settings/user_set.h"
#include "translation/tran_thread.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/services/script_sender.h"

namespace quorvex {

using namespace dlg::control_panel;

CCPanelDlg::CCPanelDlg(CMainFrame& frame, const std::vector<PghFormatData>& formats, int preset,
                       QWidget* parent)
    : CDialogExt(dlg::kControlPanel, parent),
      format(preset),
      frame_(frame),
      outputs_(*frame.host().outputs()),
      panel_(CaptionPanel::Of(outputs_)) {
  SetCaptionIcon(cmd::kRealtimeControlPanel);
  std::vector<std::string> names;
  for (const PghFormatData& each : formats) names.push_back(each.name);
  SetItems(kFormat, names);
  Bind(kFormat, format);
  BindPanel();

  OnAction(kTop, [this] { panel_.starting_row = 1; });
  OnAction(kBottom, [this] { panel_.MoveToBottom(); });
  OnAction(kUp, [this] { panel_.starting_row = CaptionPanel::kUpFromBottom; });
  OnAction(kToggle, [this] { panel_.ToggleTopAndBottom(); });
  for (const int id : {kTwoLines, kThreeLines, kFourLines}) OnAction(id, [] {});
  OnAction(kBlank, [this] { BlankDisplay(); });
  OnAction(kReset, [this] { panel_.SendReset(outputs_); });
  OnUserChange(kMode, [this] { ChangeMode(); });

  test_.callOnTimeout([] {
    if (auto* const script = FindService<ScriptSender>()) script->SendUnasked();
  });
  OnUserChange(kTest, [this] {
    IsChecked(kTest) ? test_.start(GetTransmitTestPeriod(outputs_)) : test_.stop();
  });
}

void CCPanelDlg::BindPanel() {
  Bind(kStartingRow, panel_.starting_row);
  Bind(
      [this] {
        const bool is_offered = panel_.rows <= CaptionPanel::kMostRows;
        SetNumber(kTwoLines, is_offered ? panel_.rows - CaptionPanel::kFewestRows : -1);
      },
      [this] {
        const int choice = GetNumber(kTwoLines);
        if (choice >= 0) panel_.SetRows(choice + CaptionPanel::kFewestRows);
      });
  BindChoice(kRollUpStyle, panel_.style, {kRollUp, kPopOn});
  BindChoice(kMode, panel_.mode, {kPassMode, kBlockMode});
  Bind(kPreSend, panel_.pre_send);
}

void CCPanelDlg::OnAction(int id, std::function<void()> action) {
  OnClick(id, [this, action = std::move(action)] {
    StoreValues();
    action();
    ShowValues();
  });
}

/// The blanking goes through the translation as if it had been written, so that the transcript
/// begins a new paragraph too.
void CCPanelDlg::BlankDisplay() {
  const CEngDoc* const document = frame_.FindTranslatingDocument();
  CTranThread* const session = document ? GetTranslationSession(*document) : nullptr;
  if (!session || !session->IsLive()) return;
  // A stroke may leave the screen to a colleague. Whoever presses the button sees it.
  if (!session->IsOutputWanted()) outputs_.BroadcastToOutputs({}, OutputEvent::kClearScreen);
  DixEntry blank;
  blank.text = "{/?CCB}";
  blank.SetLayout(GetUserSet().settings.translation.writer_language);
  session->CommitEntry(blank);
}

/// The display is blanked while it shows our captions: before the encoder is told to pass other
/// captions through, and after it has been told to show ours again.
void CCPanelDlg::ChangeMode() {
  StoreValues();
  if (!panel_.mode) return;
  if (panel_.mode == kPassMode) BlankDisplay();
  outputs_.BroadcastToOutputs(CaptionModeText(*panel_.mode), OutputEvent::kCaptionMode);
  if (panel_.mode == kBlockMode) BlankDisplay();
  ShowValues();
}

void CCPanelDlg::done(int result) {
  test_.stop();
  CDialogExt::done(result);
  if (result == Accepted) panel_.Apply(outputs_);
}

}  // namespace quorvex
