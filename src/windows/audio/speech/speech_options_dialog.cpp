#include "windows/audio/speech/speech_options_dialog.h"

#include "dialog_ids/audio.h"
#include "settings/user_set.h"

namespace quorvex {

using namespace dlg::speech_options;

CSpeechOptDlg::CSpeechOptDlg(QWidget* parent) : CDialogExt(dlg::kSpeechOptions, parent) {
  TranslationSettings& settings = GetUserSet().settings.translation;
  Bind(kFollow, settings.speech_words_held_back);
  Bind(kRewrite, settings.speech_words_rewritten);
  Bind(kOffset, settings.speech_time_offset);
  Bind(kAutoFlush, settings.auto_flush);
  Bind(kDefer, settings.defer);
  Bind(kTrainNew, settings.speech_learns_new);
  Bind(kNoNumbers, settings.speech_without_numbers);
  Bind(kDictationMode, settings.speech_dictation);
  Bind(kRealTimes, settings.speech_real_times);
  Bind(kMicrophoneOn, settings.speech_mic_on);
}

}  // namespace quorvex
