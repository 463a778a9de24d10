#include "lessons/lesson_session.h"

#include "core/steno/spoken_signals.h"
#include "core/time/clock.h"
#include "core/time/time_text.h"
#include "lessons/translators/fixed_translator.h"
#include "lessons/translators/realtime_translator.h"
#include "lessons/translators/timed_translator.h"
#include "settings/user_settings.h"
#include "translation/strokes/pending_strokes.h"
#include "writers/writer_options.h"

namespace quorvex {

namespace {

/// So long a silence after the last item means that the student has finished.
constexpr std::chrono::seconds kLastSilence{10};

std::unique_ptr<CLessonTranslator> MakeTranslator(LessonKind kind, const LessonTools& tools) {
  if (kind == LessonKind::kTimed) return std::make_unique<CLessonTranslatorTimed>(tools);
  if (kind == LessonKind::kRealtime) return std::make_unique<CLessonTranslatorRT>(tools);
  return std::make_unique<CLessonTranslatorFixed>(tools);
}

std::string TimeText(std::chrono::system_clock::time_point time) {
  return FormatDateTimeText("%I:%M:%S %p", LocalTime(std::chrono::system_clock::to_time_t(time)));
}

/// The time as "00:01:30", without fractions of a second.
std::string ElapsedText(std::chrono::steady_clock::duration elapsed) {
  const std::string timecode =
      FormatTimecode(std::chrono::floor<std::chrono::milliseconds>(elapsed).count());
  return timecode.substr(0, timecode.rfind(':'));
}

}  // namespace

LessonSession::LessonSession(LessonOptions options, LessonScript script, CDixDoc* dictionary,
                             const TranslationSettings& settings)
    : board_(std::move(options), settings.writer_language),
      translator_(MakeTranslator(board_.options.kind(),
                                 {board_, dictionary, KeysAt(settings.delete_stroke, 0)})),
      is_dictated_(settings.current_writer == kSpeechWriter &&
                   board_.options.kind() != LessonKind::kRealtime) {
  // In the text layout, strokes are letters, so there are no keys to show.
  if (board_.layout == kTextLayout) board_.options.showKeyboard = false;
  translator_->SetLesson(std::move(script));
}

void LessonSession::Start() {
  if (catch_up) catch_up();
  spoken_.clear();
  board_ = LessonBoard(board_.options, board_.layout);
  translator_->Restart();
  translator_->Reset();
  start_ = Clock::Get().Steady();
  started_at_ = Clock::Get().Now();
  stop_.reset();
  stopped_ = false;
  board_.running = true;
  translator_->RefreshLesson();
}

const LessonScore& LessonSession::Stop() {
  if (std::exchange(stopped_, true)) return *result_;
  if (catch_up) catch_up();
  TakeSpokenWords();
  board_.running = false;
  board_.ended = true;
  std::chrono::seconds elapsed{};
  if (start_) {
    stop_ = board_.lastStrokeTime.value_or(Clock::Get().Steady());
    elapsed = std::chrono::round<std::chrono::seconds>(*stop_ - *start_);
    board_.lessonSteno += "--END--END--END--\r\n";
    translator_->Score();
  }
  board_.score.ComputeAccuracyAndSpeeds(board_.options.kind(), elapsed);
  return result_.emplace(board_.score);
}

void LessonSession::OnStroke(const StenoKeys& keys) {
  is_dictated_ ? OnSpokenStroke(keys) : translator_->OnStroke(keys);
  AfterWriting();
}

/// Guesses that the recogniser withdraws, and its signals, must not count as mistakes of the
/// student.
void LessonSession::OnSpokenStroke(const StenoKeys& keys) {
  const StenoStroke stroke{0, kTextLayout, keys};
  if (IsSpokenSignal(stroke, kSpokenPause)) {
    TakeSpokenWords();
    translator_->OnPause();
  } else if (!IsSpokenSignal(stroke, kSpokenWithdrawal)) {
    spoken_.emplace_back().stroke = stroke;
  } else if (!spoken_.empty()) {
    spoken_.pop_back();
    while (!spoken_.empty() && ContinuesWord(spoken_.back())) spoken_.pop_back();
  }
}

void LessonSession::TakeSpokenWords() {
  for (const TimedStroke& each : std::exchange(spoken_, {})) {
    if (!board_.ended) translator_->OnStroke(each.stroke.keys);
  }
}

void LessonSession::OnText(std::string_view text) {
  translator_->OnText(text);
  AfterWriting();
}

void LessonSession::AfterWriting() {
  if (board_.ended) board_.running = false;
  if (on_written) on_written();
}

bool LessonSession::OnItemDue() {
  if (board_.ended || translator_->atEnd()) {
    board_.studentSteno += "--TIMER END_TIMER END--\r\n";
    return false;
  }
  translator_->PresentNext();
  return true;
}

void LessonSession::SkipItem() {
  if (board_.running) translator_->PresentNext();
}

bool LessonSession::IsOver() {
  if (translator_->atEnd() && board_.lastStrokeTime &&
      Clock::Get().Steady() - *board_.lastStrokeTime > kLastSilence) {
    board_.running = false;
    board_.ended = true;
  }
  return board_.ended && !stopped_;
}

std::string LessonSession::GetStartText() const {
  return start_ ? "Started at: " + TimeText(started_at_) : "";
}

std::string LessonSession::GetStopText() const {
  if (!start_) return {};
  if (!stop_) return ElapsedText(Clock::Get().Steady() - *start_);
  using Duration = std::chrono::system_clock::duration;
  return "Stop Time: " +
         TimeText(started_at_ + std::chrono::duration_cast<Duration>(*stop_ - *start_));
}

}  // namespace quorvex
