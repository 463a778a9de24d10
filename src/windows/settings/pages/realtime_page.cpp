#include "windows/settings/pages/realtime_page.h"

#include <QComboBox>

#include "command_ids.h"
#include "core/log.h"
#include "core/prompts.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "core/time/time_text.h"
#include "dialog_ids/settings.h"
#include "realtime/output_choices.h"
#include "settings/values/input_choices.h"
#include "string_ids/settings_pages.h"
#include "windows/frame/main_frame.h"
#include "windows/realtime/output_dialog.h"

namespace quorvex {

using namespace dlg::realtime_page;

CURealDlg::CURealDlg(const SheetContext& context)
    : SheetPage(dlg::kRealtimePage, cmd::kRealtime, OnEscape::kKeepTyped, context),
      outputs_(*context.frame.host().outputs()) {
  WriteLog("construct CURealDlg");
  TranslationSettings& live = settings().translation;
  Bind(kFlushDelay, live.realtime_delay);
  Bind(kDivision, live.division_interval);
  Bind(kWordBuffer, live.word_buffer);
  Bind(kSplit, live.split_percent);
  Bind(kPending, live.pending_tran);
  Bind(kFollowAlways, live.follow_realtime);
  Bind(kStopFollowing, live.stop_on_error);
  Bind(kHideCursor, live.follow_hide);
  Bind(kOnTop, live.on_top);
  Bind(kOverlap, live.division_overlap);
  Bind(kWaitForCursor, live.word_buffer_awaits_cursor);
  Bind(kAutoRename, live.auto_rename);
  Bind(kAutoBrief, live.auto_brief);
  OnClick(kStopFollowing, [this] {
    if (IsChecked(kStopFollowing)) SetChecked(kFollowAlways, false);
  });
  OnDialogButton(kBriefSettings, context.dialogs.auto_brief);
  OnDialogButton(kRecording, context.dialogs.audio_recording);

  WriteLog("init CURealDlg");
  BindNameTemplate();
  Bind([this] { ListOutputs(); }, [] {});
  OnButton(kAdd, [this] { AddNewOutput(); });
  DisableWhileTranslating(context, *this, kAdd);
  OnButton(kChange, [this] { ChangeChosenOutput(); });
  OnDoubleClick(kOutputs, [this] { Control<QAbstractButton>(kChange).click(); });
  OnButton(kDelete, [this] { DeleteChosenOutput(); });
}

// --- The names of jobs

void CURealDlg::BindNameTemplate() {
  std::string& stored = settings().translation.realtime_name;
  auto& choices = Control<QComboBox>(kNameTemplate);
  choices.setCompleter(nullptr);
  const QString help = choices.itemText(choices.count() - 1);
  const auto typed = [this] { return CleanNameTemplate(GetText(kNameTemplate)); };
  const auto is_usable = [typed] { return !TrimBlanks(typed()).empty(); };
  const auto store = [=, &stored, &choices] {
    if (is_usable() && choices.currentText() != help) stored = typed();
  };
  const auto show = [this, &stored] {
    SetText(kNameTemplate, stored);
    ShowNameSample();
  };
  Bind(show, store);
  Require(kNameTemplate, is_usable, str::kNameTemplateEmpty);
  OnUserChange(kNameTemplate, [this, store] {
    store();
    ShowNameSample();
  });
  connect(&choices, &QComboBox::textActivated, this, [show, help](const QString& chosen) {
    if (chosen != help) return;
    show();
    ShowAlert(str::kNameTemplateHelp);
  });
}

void CURealDlg::ShowNameSample() {
  constexpr std::size_t kLongest = 127;
  const std::time_t now = GetUnixTime();
  const std::string name = FormatDateTimeText(settings().translation.realtime_name, LocalTime(now));
  SetText(kNameSample, name.size() > kLongest ? std::string() : name);
}

// --- Outputs

void CURealDlg::ListOutputs() {
  const int chosen = GetNumber(kOutputs);
  std::vector<AnyText> rows;
  for (const OutputSettings& output : outputs_.GetSettings())
    rows.push_back(DescribeOutput(output));
  SetItems(kOutputs, rows);
  SetNumber(kOutputs, chosen);
}

void CURealDlg::AfterChangingOutputs(int row) {
  settings().translation.outputs = outputs_.GetSettings();
  ListOutputs();
  SetNumber(kOutputs, row);
}

void CURealDlg::AddNewOutput() {
  COutDlg dialog({}, this);
  if (!RunDialog(dialog)) return;
  AddOutput(outputs_, dialog.output);
  AfterChangingOutputs(outputs_.size() - 1);
}

void CURealDlg::ChangeChosenOutput() {
  const int row = std::max(GetNumber(kOutputs), 0);
  if (row >= outputs_.size()) return;
  COutDlg dialog(outputs_[row].settings(), this);
  dialog.running = &outputs_[row];
  if (!RunDialog(dialog)) return;
  const bool stays = outputs_[row].type() == dialog.output.output_type;
  ChangeOutput(outputs_, row, dialog.output, context_.frame.FindTranslatingDocument());
  AfterChangingOutputs(stays ? row : outputs_.size() - 1);
}

void CURealDlg::DeleteChosenOutput() {
  const std::vector<int> rows = GetSelectedRows(kOutputs);
  if (rows.empty()) return;
  outputs_.Remove(rows.front());
  AfterChangingOutputs(-1);
}

}  // namespace quorvex
