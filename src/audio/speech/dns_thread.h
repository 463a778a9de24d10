#pragma once

#include <chrono>
#include <deque>
#include <functional>
#include <future>
#include <memory>
#include <mutex>
#include <string>
#include <utility>
#include <vector>

#include "audio/audio_reports.h"
#include "audio/audio_worker.h"
#include "audio/devices/device_names.h"
#include "audio/speech/recognizer/speech_microphone.h"
#include "audio/speech/recognizer/utterance_finder.h"
#include "audio/speech/session/speech_file.h"

namespace quorvex {

/// What the speech thread has heard. It is told on the engine's thread, in order.
class DictationEvents {
 public:
  virtual void OnPhraseHypothesis(const Utterance& so_far) = 0;
  /// The utterance's text begins at `position` in the text of the speech file. It may have no
  /// words.
  virtual void OnFinalResult(const Utterance& utterance, std::int32_t position) = 0;
  /// Nothing more was said before this time of the day.
  virtual void OnQuietUntil(std::int32_t time) = 0;

 protected:
  ~DictationEvents() = default;
};

/// The thread that listens to the microphone, runs the recogniser and keeps the speech file.
/// Requests return at once and are carried out in their order; each ends, for better or worse, in
/// its future.
class CDnsThread {
 public:
  /// What goes wrong between requests is left in `reports`.
  CDnsThread(std::unique_ptr<Recognizer> recognizer, std::unique_ptr<SoundSystem> sound,
             DictationEvents& events, AudioReports& reports);
  ~CDnsThread();

  /// Tells the events that wait, without waiting until `Post` does so.
  void DeliverEvents();
  /// A line for each thing that doesn't work at present.
  std::string DescribeTrouble() const;

  /// Opens the microphone. What is said from now on is kept until `Listen` is called.
  std::future<Result> OpenMicrophone(int device, DeviceNames names);
  /// Closes the microphone. What was said until now is recognised first.
  std::future<void> CloseMicrophone();
  /// Recognises what was said until now, without waiting for a pause.
  std::future<void> FinishPhrase();

  // The recogniser. All but the first need it loaded.
  std::future<Result> LoadRecognizer(bool formats_numbers, std::vector<std::string> learned);
  std::future<void> Listen(bool dictation_mode);
  /// Learns those of the words that it doesn't know, and returns them. While somebody speaks, it
  /// learns them at the next pause.
  std::future<std::vector<std::string>> LearnMissingWords(std::vector<std::string> words);

  // The speech file. Without a path there is no session, and nothing is kept.
  std::future<void> BeginSession(std::filesystem::path file);
  std::future<Result> LoadSession(std::filesystem::path file);
  std::future<Result> SaveSession();
  std::future<void> RenameSession(std::filesystem::path file);
  /// The utterances that begin behind a position of the text, each with its own.
  std::future<std::vector<std::pair<Utterance, std::int32_t>>> ListBehind(std::int32_t position);
  std::future<std::vector<SpokenSound>> FindSound(DictatedRange range);
  std::future<std::vector<std::string>> GetChoices(DictatedRange range);
  std::future<Result> CorrectRange(DictatedRange range, std::string text);

 private:
  struct Mailbox {
    std::mutex mutex;
    std::deque<std::function<void()>> events;
    std::string microphone_trouble;
    std::string recognizer_trouble;
    std::string file_trouble;

    void Deliver();
  };

  template <class Work>
  auto Request(Work work);
  void Tell(std::function<void()> event);
  /// Notes what doesn't work at present. True when that is new.
  bool SetTrouble(std::string Mailbox::*part, std::string trouble);

  bool Step();
  void WatchMicrophone();
  void HearMicrophone();
  void HearFrame(std::span<const std::int16_t> frame, std::int32_t time);
  std::vector<HeardWord> HearRest();
  void Recognize();
  void KeepSoFar();
  std::vector<HeardWord> FindSettledWords(std::vector<HeardWord> words);
  void BeginUtterance(std::int32_t time);
  void EndUtterance(bool is_in_word = false);
  void WatchRecognizer();
  Result Watched(Result written);

  DictationEvents& events_;
  AudioReports& reports_;
  const std::shared_ptr<Mailbox> mailbox_ = std::make_shared<Mailbox>();

  // Used on the speech thread only.
  std::unique_ptr<Recognizer> recognizer_;
  std::unique_ptr<SoundSystem> sound_;
  std::unique_ptr<SpeechMicrophone> microphone_;
  std::string device_;  ///< the system's name for it: no other is taken in its place
  bool listens_ = false;
  std::chrono::steady_clock::time_point next_attempt_;
  UtteranceFinder finder_;
  bool in_utterance_ = false;
  Samples sound_heard_;         ///< of the utterance; between two, the last moment
  std::size_t recognized_ = 0;  ///< how many of these samples the recogniser has had
  std::size_t kept_ = 0;        ///< and how many the speech file
  /// What the recogniser has made of the utterance lately, each with the samples that it had then.
  std::deque<std::pair<std::size_t, std::vector<HeardWord>>> guesses_;
  std::vector<std::string> to_learn_;
  Utterance hypothesis_;  ///< as it was told last
  std::int32_t told_quiet_ = 0;
  SpeechFile file_;
  AudioWorker worker_;
};

}  // namespace quorvex
