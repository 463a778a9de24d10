#include "audio/speech/sp_engine.h"

#include "audio/speech/recognizer/recognizer_process.h"
#include "audio/speech/words/time_repair.h"
#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/log.h"
#include "core/prompts.h"
#include "core/steno/spoken_signals.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "document/eng_doc.h"
#include "settings/user_set.h"
#include "string_ids/audio.h"
#include "writers/writer.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

CSpEngine* replacement = nullptr;

const TranslationSettings& Settings() { return GetUserSet().settings.translation; }

std::unique_ptr<Recognizer> MakeInstalledRecognizer() {
  const std::string folder = GetUserSet().profile.ReadText(Profile::kUserInfo, "SpeechModel");
  return MakeRecognizerProcess(folder.empty() ? fs::path() : StoredPath(folder));
}

}  // namespace

fs::path GetVocabularyFile(CUserSet& user) {
  return user.ResolveFolder("USER") / user.user_file().stem().concat(".voc");
}

CSpEngine& GetAnySpeechEngine() {
  static CSpEngine engine({MakeInstalledRecognizer});
  return replacement ? *replacement : engine;
}

CSpEngine* GetSpeechEngine() {
  return Settings().current_writer == kSpeechWriter ? &GetAnySpeechEngine() : nullptr;
}

CSpEngine::Replacement::Replacement(CSpEngine& engine)
    : before_(std::exchange(replacement, &engine)) {}

CSpEngine::Replacement::~Replacement() { replacement = before_; }

CSpEngine::CSpEngine(Devices devices) : devices_(std::move(devices)) {}

CSpEngine::~CSpEngine() = default;

// Start and end -----------------------------------------------------------------------------------

CDnsThread& CSpEngine::StartSpeechThread() {
  if (thread_) return *thread_;
  vocabulary_file_ = GetVocabularyFile(GetUserSet());
  DictationEvents& events = *this;
  thread_ = std::make_unique<CDnsThread>(devices_.make_recognizer(), devices_.make_sound(), events,
                                         reports_);
  return *thread_;
}

bool CSpEngine::StartEngine() {
  if (engine_ready_) return true;
  CDnsThread& thread = StartSpeechThread();
  std::string lines;
  // After a crash there are words that nobody has saved.
  vocabulary_modified_ = PathExists(UnsavedVocabulary());
  const fs::path file = vocabulary_modified_ ? UnsavedVocabulary() : vocabulary_file_;
  if (PathExists(file)) {
    // Without the words of this file, the next save would replace them all.
    if (const Result read = ReadWholeFile(file, lines); !read) {
      ShowAlert(str::kSpeechFailure, Buttons::kOk, read.reason());
      return false;
    }
  }
  std::erase(lines, '\r');
  learned_ = SplitString(lines, '\n');
  std::erase(learned_, "");
  engine_ready_ =
      CheckSpeechResult(thread.LoadRecognizer(!Settings().speech_without_numbers, learned_),
                        str::kSpeechOpeningEngine, "Initialize engine");
  return engine_ready_;
}

void CSpEngine::Release() {
  if (!thread_ || waits_ > 0) return;
  MicrophoneOff();
  SaveSpeechFiles(speech_file_);
  CheckAndSaveSpeechFiles();
  WriteLog("Speech: Releasing engine");
  player_.reset();
  thread_.reset();
  speech_file_.clear();
  transcript_.reset();
  time_buffer_.clear();
  engine_ready_ = session_open_ = is_unsaved_ = vocabulary_modified_ = false;
}

void CSpEngine::FollowUser() {
  if (thread_ && (!GetSpeechEngine() || vocabulary_file_ != GetVocabularyFile(GetUserSet())))
    Release();
}

bool CSpEngine::WaitForSpeechThread(const std::function<bool(std::chrono::milliseconds)>& is_done,
                                    int text) {
  constexpr std::chrono::milliseconds kStep{50};
  bool done = is_done(kStep);
  if (!done) {
    ++waits_;
    const std::unique_ptr<Progress> progress = StartProgress(str::kSpeechProcessing, text);
    for (int step = 0; !done && progress->Advance(step); ++step) done = is_done(kStep);
    --waits_;
  }
  thread_->DeliverEvents();
  return done;
}

bool CSpEngine::CheckSpeechResult(std::future<Result> outcome, int text, std::string_view step) {
  WriteLog("Speech: " + std::string(step));
  if (!WaitFor(outcome, text)) return false;
  const Result result = outcome.get();
  if (result) return true;
  WriteLog("Speech: " + result.reason());
  ++waits_;
  ShowAlert(str::kSpeechFailure, Buttons::kOk, result.reason());
  --waits_;
  return false;
}

std::string CSpEngine::DescribeTrouble() const {
  if (!failure_.empty()) return failure_;
  return thread_ ? thread_->DescribeTrouble() : std::string();
}

// The microphone ----------------------------------------------------------------------------------

void CSpEngine::ResumeDictation(const fs::path& name, CEngDoc* transcript) {
  if (waits_ > 0) return;
  StopSpeechAudio();  // it would be dictated once more
  const std::vector<AudioChannel>& channels = Settings().audio_channels;
  const int device = channels.empty() ? -1 : channels.front().device;
  // The recogniser takes some seconds to open, and gets what was said meanwhile.
  const bool is_on =
      OpenSpeechFile(name, transcript) &&
      CheckSpeechResult(thread_->OpenMicrophone(
                            device, ReadDeviceNames(GetUserSet().profile, DeviceKind::kMicrophone)),
                        str::kSpeechOpeningEngine, "Set microphone state") &&
      StartEngine();
  microphone_on_ = is_on;
  session_open_ |= is_on;
  failure_ = is_on ? "" : "Speech: nothing is being recognised";
  if (is_on) {
    thread_->Listen(Settings().speech_dictation);
    return WriteLog("Speech: The microphone is on");
  }
  if (thread_) thread_->CloseMicrophone();  // it may still open after a cancelled wait
}

void CSpEngine::MicrophoneOff() {
  failure_.clear();
  if (!std::exchange(microphone_on_, false)) return;
  if (WaitFor(thread_->CloseMicrophone(), str::kSpeechSavingSession)) road_.SendForcedEntries();
  WriteLog("Speech: The microphone is off");
}

bool CSpEngine::FinishPhrase() {
  // What somebody does meanwhile would come before what he is waiting for.
  constexpr std::chrono::seconds kWithoutEvents{2};
  if (!microphone_on_ || waits_ > 0) return false;
  const std::future<void> finished = thread_->FinishPhrase();
  if (finished.wait_for(kWithoutEvents) == std::future_status::ready) {
    thread_->DeliverEvents();
    return true;
  }
  return WaitFor(finished, str::kSpeechSavingSession);
}

bool CSpEngine::ConfirmMicrophoneOff() {
  if (microphone_on_ && ShowAlert(str::kTurnOffMicrophone, Buttons::kYesNo) != Answer::kYes) {
    return false;
  }
  if (microphone_on_) MicrophoneOff();
  return true;
}

// Words -------------------------------------------------------------------------------------------

void CSpEngine::SendText(std::int32_t time, std::string_view text) {
  if (writers_.empty()) return;
  const std::string keys = StenoTextToKeys(text, kTextLayout);
  for (std::size_t i = 0; i < StrokeCount(keys); ++i) {
    writers_.back()->AddStroke(KeysAt(keys, i), MsToTimeBytes(time), 0);
  }
}

void CSpEngine::OnPhraseHypothesis(const Utterance& so_far) { road_.OnPhraseHypothesis(so_far); }

void CSpEngine::OnFinalResult(const Utterance& utterance, std::int32_t position) {
  const std::vector<SpeechWord> words = road_.OnFinalResult(utterance, have_captions_());
  const std::shared_ptr<CEngDoc*> transcript = transcript_.lock();
  if (words.empty()) return;
  WriteLog("Speech: Final result, words: " + IntToString(std::ssize(words)));
  if (!transcript) {
    // A lesson judges words only at a pause.
    if (!Settings().auto_flush) SendText(words.back().time, kSpokenPause);
    return;
  }
  AlignFinalResult((*transcript)->EditHeaderKeepingLayout().time_positions, words,
                   DictatedText::TextOf(utterance), position);
  if (!Settings().speech_real_times)
    time_buffer_.insert(time_buffer_.end(), words.begin(), words.end());
}

bool CSpEngine::InsertForcedEntry(const std::string& text) {
  const bool is_word = text.find_first_of("{ /*^") == std::string::npos &&
                       !StenoTextToKeys(text, kTextLayout).empty();
  if (!is_word || !thread_ || writers_.empty()) return false;
  road_.InsertForcedEntry(
      text, SpeechTime(std::int64_t{GetTimeOfDayMs()} + Settings().speech_time_offset));
  if (!microphone_on_) road_.SendForcedEntries();
  return true;
}

void CSpEngine::FixZeroTimecodes(const CDocHandle& end, std::int32_t recorded) {
  if (time_buffer_.empty() || writers_.empty()) return;
  RepairStrokeTimes(std::exchange(time_buffer_, {}), end, *writers_.back(), recorded);
}

}  // namespace quorvex
