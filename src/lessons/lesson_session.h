#pragma once

#include <chrono>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "lessons/lesson_board.h"
#include "lessons/translators/lesson_translator.h"

namespace quorvex {

struct TranslationSettings;

/// A lesson that is being taken, any number of times, with or without a window. It has no timers:
/// who plays it calls `OnItemDue` at the lesson's pace and asks `IsOver` now and then.
class LessonSession {
 public:
  /// The dictionary may be null; otherwise it must outlive the session.
  LessonSession(LessonOptions options, LessonScript script, CDixDoc* dictionary,
                const TranslationSettings& settings);

  /// Starts the lesson from the beginning and forgets what was written before.
  void Start();
  /// Ends the run and scores it. Called again before the next start, it gives the same score.
  const LessonScore& Stop();

  void OnStroke(const StenoKeys& keys);
  void OnText(std::string_view text);
  /// Presents the next item, which is due at the pace of the lesson. False once the lesson is over.
  bool OnItemDue();
  /// Goes on to the next item without waiting for the student to write the current one.
  void SkipItem();
  /// Whether it is time to stop: the student has written the end of the lesson, or has written
  /// nothing for a while after it.
  bool IsOver();

  const LessonBoard& board() const { return board_; }
  int totalWords() const { return translator_->script().totalWords(); }
  bool IsRunning() const { return board_.running; }
  /// The score of the last run that was stopped.
  const std::optional<LessonScore>& result() const { return result_; }
  /// "Started at: 09:00:00 AM"; empty before the first start.
  std::string GetStartText() const;
  /// How long the lesson has been running, "00:01:30", then "Stop Time: 09:01:30 AM".
  std::string GetStopText() const;

  /// Called when the student has changed the board.
  std::function<void()> on_written;
  /// Brings in text that is still on its way from the translation. Called before a run begins and
  /// before it is scored.
  std::function<void()> catch_up;

 private:
  using Steady = std::chrono::steady_clock::time_point;

  void OnSpokenStroke(const StenoKeys& keys);
  void TakeSpokenWords();
  void AfterWriting();

  LessonBoard board_;
  const std::unique_ptr<CLessonTranslator> translator_;
  const bool is_dictated_;
  /// Dictated since the last pause; the speech recogniser may still take them back.
  std::vector<TimedStroke> spoken_;
  std::optional<Steady> start_;
  std::chrono::system_clock::time_point started_at_;  ///< the moment of the start as a time of day
  std::optional<Steady> stop_;
  bool stopped_ = false;
  std::optional<LessonScore> result_;
};

}  // namespace quorvex
