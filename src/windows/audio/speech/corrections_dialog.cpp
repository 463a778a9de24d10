#include "windows/audio/speech/corrections_dialog.h"

#include <QClipboard>
#include <QGuiApplication>

#include "audio/speech/sp_engine.h"
#include "command_ids.h"
#include "core/prompts.h"
#include "dialog_ids/audio.h"
#include "document/eng_doc.h"
#include "string_ids/audio.h"
#include "windows/kit/qt_text.h"

namespace quorvex {

using namespace dlg::speech_corrections;

CCorDlg::CCorDlg(CEngDoc& transcript, std::vector<SpeechCorrection> corrections, QWidget* parent)
    : CDialogExt(dlg::kSpeechCorrections, parent),
      transcript_(transcript),
      corrections_(std::move(corrections)) {
  SetCaptionIcon(cmd::kApplySpeech);
  OnClick(kApply, [this] { OnApply(); });
  OnClick(kApplyAll, [this] { OnApplyAll(); });
  OnClick(kDelete, [this] { OnDelete(); });
  ShowCorrections(0);
}

void CCorDlg::ShowCorrections(int row) {
  std::vector<std::string> lines;
  for (const SpeechCorrection& each : corrections_) {
    lines.push_back(each.dictated + " --> " + each.text);
  }
  SetItems(kCorrections, lines);
  SetNumber(kCorrections, row < std::ssize(lines) ? row : -1);
  for (const int button : {kApply, kApplyAll}) {
    EnableControl(button, !lines.empty() && GetSpeechEngine());
  }
  EnableControl(kDelete, !lines.empty());
}

bool CCorDlg::HasSelection() const {
  const int row = GetNumber(kCorrections);
  return row >= 0 && row < std::ssize(corrections_);
}

void CCorDlg::OnApply() {
  CSpEngine* const engine = GetSpeechEngine();
  if (!engine || !HasSelection() || !engine->ConfirmMicrophoneOff()) return;
  const int row = GetNumber(kCorrections);
  QGuiApplication::clipboard()->setText(ToQt(corrections_[row].text));
  Apply(*engine, row, false);
}

void CCorDlg::OnApplyAll() {
  CSpEngine* const engine = GetSpeechEngine();
  if (!engine || !engine->ConfirmMicrophoneOff()) return;
  while (!corrections_.empty() && Apply(*engine, 0, true)) {
  }
}

void CCorDlg::OnDelete() {
  if (HasSelection()) Remove(GetNumber(kCorrections));
}

bool CCorDlg::Apply(CSpEngine& engine, int row, bool batch) {
  const SpeechCorrection correction = corrections_[row];
  return engine.ApplyCorrection(transcript_, correction.range, correction.text, batch) &&
         Remove(row);
}

bool CCorDlg::Remove(int row) {
  corrections_.erase(corrections_.begin() + row);
  ShowCorrections(row);
  const Result written =
      WriteSpeechCorrections(GetCorrectionsFile(transcript_.GetPath()), corrections_);
  if (!written) ShowAlert(str::kSpeechFailure, Buttons::kOk, written.reason());
  return static_cast<bool>(written);
}

}  // namespace quorvex
