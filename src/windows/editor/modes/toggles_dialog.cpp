#include "windows/editor/modes/toggles_dialog.h"

#include "command_ids.h"
#include "core/text/strings.h"
#include "dialog_ids/edit_toggles.h"
#include "document/eng_doc.h"
#include "realtime/output_choices.h"
#include "translation/session/session_start.h"
#include "translation/tran_thread.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/program_host.h"
#include "windows/kit/pick_lists.h"
#include "windows/kit/plain_mnemonics.h"
#include "writers/writer.h"

namespace quorvex {

using namespace dlg::edit_toggles;

CToglDlg::CToglDlg(CMainFrame& frame) : CDialogExt(dlg::kEditToggles, &frame), frame_(frame) {
  SetCaptionIcon(cmd::kEditToggles);
  TakePlainMnemonics(*this);
  BindChoice(kLetterkeys, letterkeys, {true, false});
  BindChoice(kInsert, insert, {true, false});
  BindChoice(kMultiscan, multiscan, {true, false});
  BindChoice(kOutput, realtime_output, {true, false});
  BindChoice(kSpeech, speech_input, {true, false});
  using enum StrokeMode;
  BindChoice(kMode, mode, {kNormal, kSpelling, kStitching, kKeys, kCorrection});
  Bind(kExternalInput, external_input);
  Bind(kDenySaving, deny_saving);

  SetChecked(kLink, FindWriter() != nullptr);
  EnableControl(kLink, FindWriter() != nullptr);
  for (const int id : {kModes, kExternalInput, kClearStats, kDenySaving}) {
    EnableControl(id, frame.IsTranslating());
  }
  EnableControl(kOutputs, !frame.host().outputs()->empty());

  OnUserChange(kLink, [this] { SwitchLink(IsChecked(kLink)); });
  OnUserChange(kExternalInput, [this] {
    frame_.host().outputs()->BroadcastToOutputs({}, OutputEvent::kEndOfLine);
  });
  OnClick(kOutputs, [this] { SwitchOneOutput(); });
  OnClick(kClearStats, [this] { ClearStatistics(); });
}

void CToglDlg::setVisible(bool visible) {
  if (visible && !isVisible()) ShowValues();
  CDialogExt::setVisible(visible);
}

void CToglDlg::done(int result) {
  if (is_suspended_) SwitchLink(true);
  CDialogExt::done(result);
}

CWriter* CToglDlg::FindWriter() const {
  const CEngDoc* const document = frame_.FindTranslatingDocument();
  const CTranThread* const session = document ? GetTranslationSession(*document) : nullptr;
  return session ? session->writer() : nullptr;
}

void CToglDlg::SwitchLink(bool on) {
  is_suspended_ = !on;
  if (CWriter* const writer = FindWriter()) on ? writer->ResumeLink() : writer->SuspendLink();
}

void CToglDlg::SwitchOneOutput() {
  RealtimeOutputs& outputs = *frame_.host().outputs();
  std::vector<std::string> lines;
  for (int i = 0; i < outputs.size(); ++i) {
    lines.push_back(IntToString(i + 1) + ": " + (outputs[i].enabled() ? "(ON)  " : "(OFF) ") + " " +
                    DescribeOutput(outputs[i].settings()));
  }
  CPickDlg list(lines, 0, this);
  if (!RunDialog(list) || list.selection < 0 || list.selection >= outputs.size()) return;
  COutReal& output = outputs[list.selection];
  const CEngDoc* const document = frame_.FindTranslatingDocument();
  CTranThread* const session = document ? GetTranslationSession(*document) : nullptr;
  session ? session->SwitchOutput(output, !output.enabled()) : output.SetEnabled(!output.enabled());
}

void CToglDlg::ClearStatistics() {
  CEngDoc* const document = frame_.FindTranslatingDocument();
  if (!document) return;
  using enum DocInfoKey;
  for (const DocInfoKey key : {kEntries, kConflicts, kConflictsSelected, kUntranslated, kTotalTime})
    document->SetInfoString(key, u"0");
}

}  // namespace quorvex
