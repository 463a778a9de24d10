#pragma once

#include <functional>

#include "lessons/scoring/lesson_score.h"

namespace quorvex {

/// What a lesson asks for and what the student wrote, both counted from 0: items and entries, or
/// words and words.
struct LessonComparison {
  int asked = 0;
  int written = 0;
  std::function<bool(int asked, int written)> matches;

  /// How many of `count` pairs match from these two on.
  int CountMatches(int count, int first_asked, int first_written) const;
  /// Whether the student has just written the end of the lesson: its last three, and nearly all of
  /// its last ten.
  bool ReachesEnd() const;
};

/// Where timed and realtime lessons count differently.
struct AlignmentRules {
  std::function<void(int asked, int written)> count_correct;
  std::function<void(int written)> count_incorrect;
  /// A jump by one counts as one skipped or repeated entry; else as none.
  bool counts_whole_jump = false;
  /// Near the end, what didn't match is held against the next that is asked for.
  bool retries_mismatch = false;
};

/// Walks along both and counts each thing written as correct or not. Where the student has left out
/// or repeated a stretch, the nearest place at which three in a row match is where the walk goes
/// on.
void AlignLesson(const LessonComparison& lesson, const AlignmentRules& rules, LessonScore& score);

}  // namespace quorvex
