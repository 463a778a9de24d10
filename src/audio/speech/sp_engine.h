#pragma once

#include <cstdint>
#include <filesystem>
#include <functional>
#include <future>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "audio/playback/players.h"
#include "audio/speech/dns_thread.h"
#include "audio/speech/words/speech_index.h"
#include "audio/speech/words/word_road.h"

namespace quorvex {

class CDocHandle;
class CEngDoc;
class CUserSet;
class CWriter;

/// Speech recognition as the program sees it, on the engine's thread. The recogniser is loaded when
/// it is first needed; listening to a speech file and reading its choices don't need it. Long waits
/// can be cancelled, and whatever fails is told to the user here.
class CSpEngine final : private DictationEvents {
 public:
  struct Devices {
    std::function<std::unique_ptr<Recognizer>()> make_recognizer;
    std::function<std::unique_ptr<SoundSystem>()> make_sound = MakeSoundSystem;
  };
  explicit CSpEngine(Devices devices);
  ~CSpEngine();

  /// Puts another engine in the place of the program's, as tests do.
  class Replacement {
   public:
    explicit Replacement(CSpEngine& engine);
    ~Replacement();
    Replacement(const Replacement&) = delete;
    Replacement& operator=(const Replacement&) = delete;

   private:
    CSpEngine* before_;
  };

  /// Whether the recogniser is loaded, with the words that this user has taught it.
  bool IsEngineReady() const { return engine_ready_; }
  bool IsMicrophoneOn() const { return microphone_on_; }
  bool IsSpeechAudioPlaying() const { return player_ && player_->IsPlaying(); }

  /// Loads the recogniser, unless it is loaded. False when that fails.
  bool StartEngine();
  /// Saves and lets go of everything. It can be started again.
  void Release();
  /// Releases everything when speech isn't the writer any more, or when the user has changed.
  void FollowUser();

  // Speech files. A bare name lies in the folder VOICE. The transcript gets the index of what is
  // dictated; a lesson has none.

  /// Begins an empty session in this file.
  void ChangeSpeechFile(const std::filesystem::path& name, CEngDoc* transcript = nullptr);
  /// Goes on with the file. False when it can't be read.
  bool OpenSpeechFile(const std::filesystem::path& name, CEngDoc* transcript = nullptr);
  /// Saves the file, if it is the current one.
  void SaveSpeechFiles(const std::filesystem::path& name);
  /// Tells that a job has a new name. Its speech file is moved, unless it has gone along already.
  void OnSpeechFileRenamed(const std::filesystem::path& from, const std::filesystem::path& to);

  // Dictating

  void ResumeDictation(const std::filesystem::path& name, CEngDoc* transcript = nullptr);
  /// Switches the microphone off. Every word that was said has reached the writer afterwards.
  void MicrophoneOff();
  /// The same for the writer, but the microphone stays on. False when it's off.
  bool FinishPhrase();
  /// Switches the microphone off if the user agrees. False when he wants it to stay on.
  bool ConfirmMicrophoneOff();
  /// `have_captions` tells whether the words go out as captions now.
  void FollowOutputs(std::function<bool()> have_captions) {
    have_captions_ = std::move(have_captions);
  }
  /// Adds a writer that can take the words as strokes. The one that was added last gets them.
  void AddWriter(CWriter& writer) { writers_.push_back(&writer); }
  void RemoveWriter(CWriter& writer) { std::erase(writers_, &writer); }
  /// Puts a typed word in its place among those that are being said. False when the text is no
  /// single word, or when there is no dictation to take it.
  bool InsertForcedEntry(const std::string& text);
  /// Gives the times of final words to strokes that lack theirs. `end` is where the translator
  /// writes, `recorded` where a recording of the room stands.
  void FixZeroTimecodes(const CDocHandle& end, std::int32_t recorded = 0);

  // What was dictated. The microphone has to be off.

  void PlaySpeechAudio(CEngDoc& transcript, SpokenRange range);
  void StopSpeechAudio();
  /// What the words may have been. A missing or unreadable file gives none, and no message.
  std::vector<std::string> SelectSpeechRange(CEngDoc& transcript, SpokenRange range);
  /// Replaces what the speech file has for this range, and teaches the recogniser new words. In a
  /// `batch`, plain words aren't taught. False when the engine could do nothing with the
  /// correction.
  bool ApplyCorrection(CEngDoc& transcript, SpokenRange range, const std::string& text,
                       bool batch = false);

  // Vocabulary

  /// Teaches the recogniser the words that it doesn't know, if the user wants that. True when every
  /// word could be looked at, and none had to be learned.
  bool TrainMissingWords(std::string_view text);
  /// Whether the text has letters, digits, apostrophes, hyphens and blanks only.
  static bool IsPlainWordText(std::string_view text);
  /// Offers to save the words that were learned.
  void CheckAndSaveSpeechFiles();
  /// Tells the user that there is no such window. The command that this string names opens one of
  /// the recogniser's own, and ours has none.
  void ShowEngineDialog(int name);
  void ShowEngineUtilities();

  // Trouble

  std::optional<AudioAlert> TakeAlert() { return reports_.TakeAlert(); }
  std::string DescribeTrouble() const;

 private:
  // DictationEvents
  void OnPhraseHypothesis(const Utterance& so_far) override;
  void OnFinalResult(const Utterance& utterance, std::int32_t position) override;
  void OnQuietUntil(std::int32_t time) override { road_.OnQuietUntil(time); }

  CDnsThread& StartSpeechThread();
  /// Waits for the speech thread. False when the user has cancelled.
  bool WaitForSpeechThread(const std::function<bool(std::chrono::milliseconds)>& is_done, int text);
  template <class Value>
  bool WaitFor(const std::future<Value>& outcome, int text) {
    return WaitForSpeechThread(
        [&](auto longest) { return outcome.wait_for(longest) == std::future_status::ready; }, text);
  }
  /// Waits for a result. False when the user has cancelled, or when it is a failure, which he is
  /// told.
  bool CheckSpeechResult(std::future<Result> outcome, int text, std::string_view step);

  bool LeaveSpeechFile();
  bool SwitchSpeechFile(const std::filesystem::path& file, CEngDoc* transcript, bool quietly);
  void PlaceLastWords(CEngDoc& transcript);
  std::optional<DictatedRange> OpenRange(CEngDoc& transcript, SpokenRange range, bool quietly);
  void SendText(std::int32_t time, std::string_view text);
  void SaveVocabulary();
  /// Holds all learned words until they are saved.
  std::filesystem::path UnsavedVocabulary() const;

  const Devices devices_;
  AudioReports reports_;
  std::unique_ptr<CDnsThread> thread_;
  std::unique_ptr<Players> player_;
  bool engine_ready_ = false;
  bool microphone_on_ = false;
  std::string failure_;  ///< why the microphone isn't on, though that was wanted
  int waits_ = 0;        ///< under way; the program's events go on meanwhile

  std::filesystem::path speech_file_;
  std::weak_ptr<CEngDoc*> transcript_;
  bool session_open_ = false;  ///< speech_file_ was begun or loaded, and is more than a name
  bool is_unsaved_ = false;    ///< the disk has refused some of it

  std::function<bool()> have_captions_ = [] { return false; };
  std::vector<CWriter*> writers_;
  WordRoad road_{[this](std::int32_t time, std::string_view text) { SendText(time, text); }};
  std::vector<SpeechWord> time_buffer_;  ///< final words whose strokes may lack their times

  std::filesystem::path vocabulary_file_;
  std::vector<std::string> learned_;
  bool vocabulary_modified_ = false;
};

/// The program's one engine; null unless speech is the user's writer.
CSpEngine* GetSpeechEngine();
/// The engine also while another writer is in use, for code that ends its work.
CSpEngine& GetAnySpeechEngine();

/// The words that a user has taught the recogniser, a line for each.
std::filesystem::path GetVocabularyFile(CUserSet& user);

/// Where the dictation of a transcript is kept.
std::filesystem::path GetSpeechFile(const CEngDoc& transcript);

}  // namespace quorvex
