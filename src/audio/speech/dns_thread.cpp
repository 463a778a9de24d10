#include "audio/speech/dns_thread.h"

#include <algorithm>
#include <cstdlib>

#include "audio/speech/words/speech_word.h"
#include "core/log.h"
#include "core/post.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "string_ids/audio.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;
using namespace std::chrono_literals;

constexpr auto kListenInterval = 50ms;
constexpr auto kMicrophoneAttempts = 1s;
/// How much sound an utterance gets from before it was noticed: a word begins softly.
constexpr int kLeadMs = 300;
constexpr std::size_t kLeadSamples = kLeadMs * kSpeechSamplesPerMs;
constexpr int kQuietNewsMs = 200;

/// Takes the last word out of an utterance that was cut in its midst. Returns the word's sound.
Samples TakeCutWord(Utterance& utterance, Samples& sound) {
  constexpr std::ptrdiff_t kNearEnd = 150, kLongestWord = 1000;  // milliseconds
  if (utterance.words.empty()) return {};
  const std::ptrdiff_t length = std::ssize(sound) / kSpeechSamplesPerMs;
  const HeardWord last = utterance.words.back();
  const bool is_at_end = last.start < length && length - last.end <= kNearEnd;
  if (!is_at_end || length - last.start > kLongestWord) return {};
  utterance.words.pop_back();
  std::erase_if(utterance.readings, [&](const OtherReading& reading) {
    return reading.first + reading.count > std::ssize(utterance.words);
  });
  const auto start = sound.begin() + last.start * kSpeechSamplesPerMs;
  Samples word(start, sound.end());
  sound.erase(start, sound.end());
  return word;
}

}  // namespace

CDnsThread::CDnsThread(std::unique_ptr<Recognizer> recognizer, std::unique_ptr<SoundSystem> sound,
                       DictationEvents& events, AudioReports& reports)
    : events_(events),
      reports_(reports),
      recognizer_(std::move(recognizer)),
      sound_(std::move(sound)),
      worker_(kListenInterval, [this] { return Step(); }) {}

CDnsThread::~CDnsThread() { CloseMicrophone(); }

// Between the threads -----------------------------------------------------------------------------

template <class Work>
auto CDnsThread::Request(Work work) {
  const auto task = std::make_shared<std::packaged_task<decltype(work())()>>(std::move(work));
  auto outcome = task->get_future();
  worker_.Send([task] { (*task)(); });
  return outcome;
}

void CDnsThread::Tell(std::function<void()> event) {
  {
    const std::lock_guard locked(mailbox_->mutex);
    mailbox_->events.push_back(std::move(event));
  }
  Post::Get().Send([weak = std::weak_ptr(mailbox_)] {
    if (const auto mailbox = weak.lock()) mailbox->Deliver();
  });
}

void CDnsThread::Mailbox::Deliver() {
  std::unique_lock locked(mutex);
  const auto waiting = std::exchange(events, {});
  locked.unlock();
  for (const auto& event : waiting) event();
}

void CDnsThread::DeliverEvents() { mailbox_->Deliver(); }

bool CDnsThread::SetTrouble(std::string Mailbox::*part, std::string trouble) {
  const std::lock_guard locked(mailbox_->mutex);
  const bool is_trouble = !trouble.empty();
  return std::exchange((*mailbox_).*part, std::move(trouble)).empty() && is_trouble;
}

std::string CDnsThread::DescribeTrouble() const {
  const std::lock_guard locked(mailbox_->mutex);
  std::vector<std::string> lines{mailbox_->microphone_trouble, mailbox_->recognizer_trouble,
                                 mailbox_->file_trouble};
  std::erase(lines, "");
  return JoinStrings(lines, '\n');
}

// The recogniser ----------------------------------------------------------------------------------

std::future<Result> CDnsThread::LoadRecognizer(bool formats_numbers,
                                               std::vector<std::string> learned) {
  return Request([=, this] {
    Result loaded = recognizer_->Load(formats_numbers);
    if (loaded && !recognizer_->Learn(learned)) WriteLog("Speech: A word could not be learned");
    return loaded;
  });
}

std::future<Result> CDnsThread::OpenMicrophone(int device, DeviceNames names) {
  return Request([=, this] {
    if (microphone_) return Result::Ok();
    device_ = DeviceName(sound_->ListInputs(), device, names);
    microphone_ = std::make_unique<SpeechMicrophone>(*sound_, device_);
    // If it's the default one, another would be as soon as it is unplugged.
    if (device_.empty()) device_ = microphone_->GetDeviceName();
    if (!microphone_->IsLost()) return Result::Ok();
    microphone_.reset();
    return Result::Failure("There is no microphone to dictate into.");
  });
}

std::future<void> CDnsThread::Listen(bool dictation_mode) {
  return Request([=, this] {
    if (dictation_mode) recognizer_->UseDictationMode();
    listens_ = microphone_ != nullptr;
  });
}

std::future<void> CDnsThread::CloseMicrophone() {
  return Request([this] {
    if (std::exchange(listens_, false)) HearMicrophone();
    microphone_.reset();
    EndUtterance();
    SetTrouble(&Mailbox::microphone_trouble, {});
    SetTrouble(&Mailbox::recognizer_trouble, {});
  });
}

std::future<void> CDnsThread::FinishPhrase() {
  return Request([this] {
    if (listens_) HearMicrophone();
    EndUtterance(listens_ && finder_.IsInWord());
  });
}

std::future<std::vector<std::string>> CDnsThread::LearnMissingWords(
    std::vector<std::string> words) {
  return Request([this, words = std::move(words)]() mutable {
    std::erase_if(words, [this](const std::string& word) {
      return recognizer_->Knows(word) || recognizer_->Knows(ToLowerCase(word));
    });
    if (in_utterance_) {  // nobody's word is cut in two for it
      to_learn_.insert(to_learn_.end(), words.begin(), words.end());
      return words;
    }
    if (recognizer_->Learn(words)) return words;
    WriteLog("Speech: A word could not be learned");
    std::erase_if(words, [this](const auto& word) { return !recognizer_->Knows(word); });
    return words;
  });
}

// Listening ---------------------------------------------------------------------------------------

bool CDnsThread::Step() {
  if (!listens_) return false;
  HearMicrophone();
  WatchMicrophone();
  return true;
}

/// Tries a lost microphone again and again: one that has worked is never given up.
void CDnsThread::WatchMicrophone() {
  if (!microphone_->IsLost()) return void(SetTrouble(&Mailbox::microphone_trouble, {}));
  EndUtterance();
  Tell([&events = events_, now = GetTimeOfDayMs()] { events.OnQuietUntil(now); });
  if (SetTrouble(&Mailbox::microphone_trouble, "Speech: the microphone is lost")) {
    WriteLog("Speech: The microphone is lost");
    reports_.Tell(str::kSpeechMicrophoneLost);
  }
  if (Clock::Get().Steady() < next_attempt_) return;
  next_attempt_ = Clock::Get().Steady() + kMicrophoneAttempts;
  microphone_ = std::make_unique<SpeechMicrophone>(*sound_, device_);
}

void CDnsThread::HearMicrophone() {
  constexpr std::size_t kFrame = UtteranceFinder::kFrameSamples;
  const SpeechMicrophone::Sound sound = microphone_->Take(kFrame);
  std::int32_t time = sound.time;
  for (std::span rest(sound.samples); !rest.empty(); rest = rest.subspan(kFrame)) {
    HearFrame(rest.first(kFrame), time);
    time = SpeechTime(time + UtteranceFinder::kFrameMs);
  }
  if (in_utterance_) return Recognize();
  if (sound.samples.empty() || std::abs(SpeechTimeBetween(told_quiet_, time)) < kQuietNewsMs)
    return;
  told_quiet_ = time;
  Tell([&events = events_, time] { events.OnQuietUntil(SpeechTime(time - kLeadMs)); });
}

void CDnsThread::HearFrame(std::span<const std::int16_t> frame, std::int32_t time) {
  const bool is_speech = finder_.Hear(frame);
  if (!is_speech) EndUtterance();
  if (!in_utterance_ && sound_heard_.size() > kLeadSamples) {
    sound_heard_.erase(sound_heard_.begin(), sound_heard_.end() - kLeadSamples);
  }
  if (is_speech && !in_utterance_) {
    BeginUtterance(SpeechTime(time - std::ssize(sound_heard_) / kSpeechSamplesPerMs));
  }
  sound_heard_.insert(sound_heard_.end(), frame.begin(), frame.end());
}

/// `time` is that of the sound which has been heard already.
void CDnsThread::BeginUtterance(std::int32_t time) {
  in_utterance_ = true;
  hypothesis_ = {time, {}};
  guesses_.clear();
  recognizer_->BeginUtterance();
}

std::vector<HeardWord> CDnsThread::HearRest() {
  return recognizer_->Hear(
      std::span(sound_heard_).subspan(std::exchange(recognized_, sound_heard_.size())));
}

void CDnsThread::Recognize() {
  if (recognized_ == sound_heard_.size()) return;
  std::vector<HeardWord> words = FindSettledWords(HearRest());
  KeepSoFar();
  if (std::ranges::equal(words, hypothesis_.words, {}, &HeardWord::text, &HeardWord::text)) return;
  hypothesis_.words = std::move(words);
  Tell([&events = events_, so_far = hypothesis_] { events.OnPhraseHypothesis(so_far); });
}

/// Some speak for half a minute without a pause, and a crash is to cost little of that.
void CDnsThread::KeepSoFar() {
  constexpr std::size_t kStep = std::size_t{2000} * kSpeechSamplesPerMs;
  if (sound_heard_.size() < kept_ + kStep) return;
  kept_ = sound_heard_.size();
  file_.KeepSoFar({hypothesis_.time, guesses_.back().second}, sound_heard_);
}

/// The words about which the recogniser hasn't changed its mind for a moment. Nobody is to read
/// what is taken back at once.
std::vector<HeardWord> CDnsThread::FindSettledWords(std::vector<HeardWord> words) {
  constexpr std::size_t kMoment = std::size_t{500} * kSpeechSamplesPerMs;
  guesses_.emplace_back(recognized_, std::move(words));
  while (guesses_.size() > 1 && guesses_[1].first + kMoment <= recognized_) guesses_.pop_front();
  std::vector<HeardWord> settled = guesses_.back().second;
  for (const auto& [until, guess] : guesses_) {
    const auto differs =
        std::ranges::mismatch(settled, guess, {}, &HeardWord::text, &HeardWord::text);
    settled.erase(differs.in1, settled.end());
  }
  return settled;
}

/// `is_in_word`: somebody goes on speaking, and the word that he is saying belongs to what follows.
void CDnsThread::EndUtterance(bool is_in_word) {
  if (!std::exchange(in_utterance_, false)) return;
  if (recognized_ < sound_heard_.size()) HearRest();
  Utterance utterance = recognizer_->EndUtterance();
  WatchRecognizer();
  if (!to_learn_.empty() && !recognizer_->Learn(std::exchange(to_learn_, {}))) {
    WriteLog("Speech: A word could not be learned");
  }
  utterance.time = hypothesis_.time;
  Samples sound = std::exchange(sound_heard_, {});
  recognized_ = kept_ = 0;
  if (is_in_word) sound_heard_ = TakeCutWord(utterance, sound);
  if (!sound_heard_.empty()) {
    BeginUtterance(SpeechTime(utterance.time + std::ssize(sound) / kSpeechSamplesPerMs));
  }
  Tell([&events = events_, utterance, position = file_.text().length()] {
    events.OnFinalResult(utterance, position);
  });
  if (file_.path().empty()) return;
  if (!utterance.words.empty()) file_.Add(utterance, sound);
  const Result written = file_.Write();
  if (SetTrouble(&Mailbox::file_trouble, written ? "" : "Speech: " + written.reason())) {
    reports_.Tell(str::kAudioNotWritten, written.reason());
  }
}

void CDnsThread::WatchRecognizer() {
  const bool has_failed = recognizer_->HasFailed();
  if (!SetTrouble(&Mailbox::recognizer_trouble, has_failed ? "Speech: words were missed" : ""))
    return;
  WriteLog("Speech: Words were missed");
  reports_.Tell(str::kSpeechFailure,
                "Your last words were not recognised. If this happens again, the speech model "
                "is damaged: install the package pocketsphinx-en-us again.");
}

// The speech file ---------------------------------------------------------------------------------

Result CDnsThread::Watched(Result written) {
  SetTrouble(&Mailbox::file_trouble, written ? "" : "Speech: " + written.reason());
  return written;
}

std::future<void> CDnsThread::BeginSession(fs::path file) {
  return Request([=, this] {
    file_ = SpeechFile(file);
    SetTrouble(&Mailbox::file_trouble, {});
  });
}

std::future<Result> CDnsThread::LoadSession(fs::path file) {
  return Request([=, this] {
    file_ = SpeechFile(file);
    Result loaded = file_.Load();
    if (!loaded) file_ = SpeechFile();
    SetTrouble(&Mailbox::file_trouble, {});
    return loaded;
  });
}

std::future<Result> CDnsThread::SaveSession() {
  return Request([this] {
    if (!file_.IsModified()) WriteLog("Speech: Modified/Empty? [false]");
    return Watched(file_.Save());
  });
}

std::future<void> CDnsThread::RenameSession(fs::path file) {
  return Request([=, this] { file_.OnRenamed(file); });
}

std::future<std::vector<std::pair<Utterance, std::int32_t>>> CDnsThread::ListBehind(
    std::int32_t position) {
  return Request([=, this] { return file_.text().ListBehind(position); });
}

std::future<std::vector<SpokenSound>> CDnsThread::FindSound(DictatedRange range) {
  return Request([=, this] { return file_.text().FindSound(range); });
}

std::future<std::vector<std::string>> CDnsThread::GetChoices(DictatedRange range) {
  return Request([=, this] { return file_.text().GetChoices(range); });
}

std::future<Result> CDnsThread::CorrectRange(DictatedRange range, std::string text) {
  return Request([=, this] {
    const bool is_taken = file_.Correct(range, text);
    WriteLog(is_taken ? "Speech: Corrected" : "Speech: The correction is not within one utterance");
    return Watched(file_.Write());
  });
}

}  // namespace quorvex
