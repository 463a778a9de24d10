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
  /// The dictionary, if there is one, outlives the session.
  LessonSession(LessonOptions options, LessonScript script, CDixDoc* dictionary,
                const TranslationSettings& settings);

  /// From the beginning, whatever was written before.
  void Start();
  /// Ends the run and scores it. Again without a start, it gives the same score.
  const LessonScore& Stop();

  void OnStroke(const StenoKeys& keys);
  void OnText(std::string_view text);
  /// False when no further item will be due.
  bool OnItemDue();
  /// Goes on without the current item.
  void SkipItem();
  /// Whether the student has written the end, or nothing for a while after it: it is time to stop.
  bool IsOver();

  const LessonBoard& board() const { return board_; }
  int totalWords() const { return translator_->script().totalWords(); }
  bool IsRunning() const { return board_.running; }
  /// Of the last run that was stopped.
  const std::optional<LessonScore>& result() const { return result_; }
  /// "Started at: 09:00:00 AM"; empty before the first start.
  std::string GetStartText() const;
  /// How long the lesson has been running, "00:01:30", then "Stop Time: 09:01:30 AM".
  std::string GetStopText() const;

  /// Called when the student has changed the board.
  std::function<void()> on_written;
  /// Brings in text that is still on its way. Called before a run begins and before it is scored.
  std::function<void()> catch_up;

 private:
  using Steady = std::chrono::steady_clock::time_point;

  void OnSpokenStroke(const StenoKeys& keys);
  void TakeSpokenWords();
  void AfterWriting();

  LessonBoard board_;
  const std::unique_ptr<CLessonTranslator> translator_;
  const bool is_dictated_;
  std::vector<TimedStroke> spoken_;  ///< since the last pause: recognition may still take them back
  std::optional<Steady> start_;
  std::chrono::system_clock::time_point started_at_;  ///< the same moment, as a time of day
  std::optional<Steady> stop_;
  bool stopped_ = false;
  std::optional<LessonScore> result_;
};

}  // namespace quorvex
