#include "windows/audio/speech/speech_options_dialog.h"

#include "dialog_ids/audio.h"
#include "settings/user_set.h"

namespace quorvex {

using namespace dlg::speech_options;

CSpeechOptDlg::CSpeechOptDlg(QWidget* parent) : CDialogExt(dlg::kSpeechOptions, parent) {
  TranslationSettings& settings = GetUserSet().settings.translation;
  Bind(kFollow, settings.sp_follow);
  Bind(kRewrite, settings.sp_delete);
  Bind(kOffset, settings.sp_offset);
  Bind(kAutoFlush, settings.auto_flush);
  Bind(kDefer, settings.defer);
  Bind(kTrainNew, settings.train_new);
  Bind(kNoNumbers, settings.speech_dis_numbers);
  Bind(kDictationMode, settings.speech_dictation);
  Bind(kRealTimes, settings.speech_real_tc);
  Bind(kMicrophoneOn, settings.speech_mic_on);
}

}  // namespace quorvex
