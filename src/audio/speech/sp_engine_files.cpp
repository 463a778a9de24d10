// The speech engine's files, and what can be done with them after the dictation.

#include "audio/speech/sp_engine.h"
#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/log.h"
#include "core/prompts.h"
#include "document/eng_doc.h"
#include "settings/user_set.h"
#include "string_ids/audio.h"
#include "string_ids/core.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

/// Lets the engine see that a transcript has closed.
struct DictatedTranscript {
  explicit DictatedTranscript(CEngDoc& document) : anchor(std::make_shared<CEngDoc*>(&document)) {}
  std::shared_ptr<CEngDoc*> anchor;
};

std::weak_ptr<CEngDoc*> AnchorOf(CEngDoc* transcript) {
  if (!transcript) return {};
  return transcript->Get<DictatedTranscript>().anchor;
}

fs::path SpeechFileNamed(fs::path name) {
  if (!MatchesPattern(name.filename().string(), "*.dra")) name += ".dra";
  return name.has_parent_path() ? name : GetUserSet().ResolveFolder("VOICE") / name;
}

}  // namespace

fs::path GetSpeechFile(const CEngDoc& transcript) {
  return SpeechFileNamed(transcript.GetPath().stem().concat(".dra"));
}

void CSpEngine::ChangeSpeechFile(const fs::path& name, CEngDoc* transcript) {
  if (waits_ > 0 || !LeaveSpeechFile()) return;
  speech_file_ = SpeechFileNamed(name);
  transcript_ = AnchorOf(transcript);
  session_open_ = true;
  StartSpeechThread().BeginSession(speech_file_);
}

bool CSpEngine::OpenSpeechFile(const fs::path& name, CEngDoc* transcript) {
  return SwitchSpeechFile(SpeechFileNamed(name), transcript, false);
}

/// Saves the speech file and lets go of it. False when sound that only the memory holds would be
/// lost, and the user doesn't want that.
bool CSpEngine::LeaveSpeechFile() {
  MicrophoneOff();
  SaveSpeechFiles(speech_file_);
  if (is_unsaved_ && ShowAlert(str::kGiveUpSpeechSound, Buttons::kYesNoSafe,
                               PathText(speech_file_)) != Answer::kYes) {
    return false;
  }
  speech_file_.clear();
  time_buffer_.clear();
  session_open_ = is_unsaved_ = false;
  return true;
}

bool CSpEngine::SwitchSpeechFile(const fs::path& file, CEngDoc* transcript, bool quietly) {
  if (waits_ > 0) return false;
  // The file may have changed since its transcript was last open.
  const bool is_reopened = transcript && transcript_.expired() && !is_unsaved_;
  if (file != speech_file_ || is_reopened || !session_open_) {
    if ((quietly && is_unsaved_) || !LeaveSpeechFile()) return false;
    CDnsThread& thread = StartSpeechThread();
    if (!PathExists(file)) {
      thread.BeginSession(file);
    } else if (std::future<Result> loaded = thread.LoadSession(file); quietly) {
      session_open_ = WaitFor(loaded, str::kSpeechLoadingSession) && loaded.get();
      if (!session_open_) return false;
    } else {
      session_open_ =
          CheckSpeechResult(std::move(loaded), str::kSpeechLoadingSession, "Load session");
      if (!session_open_) return false;
    }
    speech_file_ = file;
    if (transcript) PlaceLastWords(*transcript);
  }
  transcript_ = AnchorOf(transcript);
  return true;
}

/// Tells a transcript where the words are in the speech file that a crash has cut off.
void CSpEngine::PlaceLastWords(CEngDoc& transcript) {
  const SpeechIndex& known = transcript.header().time_positions;
  if (known.empty()) return;  // the file may be an earlier job's
  auto found = thread_->ListBehind(known.back().position);
  if (!WaitFor(found, str::kSpeechLoadingSession)) return;
  for (const auto& [utterance, position] : found.get()) {
    std::vector<SpeechWord> words;
    for (const HeardWord& word : utterance.words) {
      words.push_back({word.text, word.text, SpeechTime(utterance.time + word.start)});
    }
    AlignFinalResult(transcript.EditHeaderKeepingLayout().time_positions, words,
                     DictatedText::TextOf(utterance), position);
  }
}

void CSpEngine::SaveSpeechFiles(const fs::path& name) {
  if (name.empty() || !session_open_ || SpeechFileNamed(name) != speech_file_) return;
  is_unsaved_ =
      !CheckSpeechResult(thread_->SaveSession(), str::kSpeechSavingSession, "Save session");
}

void CSpEngine::OnSpeechFileRenamed(const fs::path& from, const fs::path& to) {
  std::error_code error;
  if (PathExists(from) && !PathExists(to)) fs::rename(from, to, error);
  if (error) {
    ShowAlert(str::kSpeechFailure, Buttons::kOk,
              FailureAt(from, "renamed", error.value()).reason());
  } else if (from == speech_file_ && !PathExists(from)) {
    speech_file_ = to;
    thread_->RenameSession(to);
  }
}

// What was dictated -------------------------------------------------------------------------------

std::optional<DictatedRange> CSpEngine::OpenRange(CEngDoc& transcript, SpokenRange range,
                                                  bool quietly) {
  const fs::path file = GetSpeechFile(transcript);
  if (microphone_on_ || !SwitchSpeechFile(file, &transcript, quietly)) return {};
  if (!session_open_ && !quietly) ShowAlert(str::kNotFound, Buttons::kOk, PathText(file));
  if (!session_open_) return {};
  // Words that the index lacks were not dictated: their range is empty.
  return FindDictatedRange(transcript.header().time_positions, range).value_or(DictatedRange{0, 0});
}

void CSpEngine::PlaySpeechAudio(CEngDoc& transcript, SpokenRange range) {
  StopSpeechAudio();
  const std::optional<DictatedRange> words = OpenRange(transcript, range, false);
  if (!words) return;
  auto found = thread_->FindSound(*words);
  if (!WaitFor(found, str::kSpeechLoadingSession)) return;
  std::vector<SpokenSound> pieces = found.get();
  if (pieces.empty()) return;
  WriteLog("Speech: Play speech audio");
  if (!player_) player_ = std::make_unique<Players>(devices_.make_sound(), reports_);
  player_->Play({[file = speech_file_, pieces = std::move(pieces)] {
                  return std::optional(OpenSpokenSound(file, pieces));
                }},
                {.device = GetUserSet().settings.translation.play_device,
                 .loudspeakers = ReadDeviceNames(GetUserSet().profile, DeviceKind::kLoudspeaker)});
}

void CSpEngine::StopSpeechAudio() {
  if (!IsSpeechAudioPlaying()) return;
  WriteLog("Speech stop request:");
  player_->Stop();
}

std::vector<std::string> CSpEngine::SelectSpeechRange(CEngDoc& transcript, SpokenRange range) {
  const std::optional<DictatedRange> words = OpenRange(transcript, range, true);
  if (!words) return {};
  auto choices = thread_->GetChoices(*words);
  if (!WaitFor(choices, str::kSpeechLoadingSession)) return {};
  return choices.get();
}

bool CSpEngine::ApplyCorrection(CEngDoc& transcript, SpokenRange range, const std::string& text,
                                bool batch) {
  const std::optional<DictatedRange> words = OpenRange(transcript, range, false);
  if (!words) return false;
  const bool trains =
      GetUserSet().settings.translation.speech_learns_new && !(batch && IsPlainWordText(text));
  if (trains && !StartEngine()) return false;
  WriteLog("Speech:Post correction message");
  // When a word had to be learned, that was all: the range isn't corrected.
  if (!trains || TrainMissingWords(text)) {
    // The thread still carries this out when the wait is cancelled or the disk is full.
    CheckSpeechResult(thread_->CorrectRange(*words, text), str::kSpeechApplyingCorrection,
                      "Do correction");
  }
  WriteLog("Speech:Correction process complete");
  return true;
}

}  // namespace quorvex
