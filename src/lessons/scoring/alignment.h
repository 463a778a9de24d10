#pragma once

#include <functional>

#include "lessons/scoring/lesson_score.h"

namespace quorvex {

/// Compares what a lesson asks for with what the student wrote. Both are counted from 0: items with
/// entries, or words with words.
struct LessonComparison {
  int asked = 0;
  int written = 0;
  std::function<bool(int asked, int written)> matches;

  /// How many of the `count` pairs match that begin with these two.
  int CountMatches(int count, int first_asked, int first_written) const;
  /// Whether the student has just written the end of the lesson: the last three match, and at least
  /// eight of the last ten.
  bool ReachesEnd() const;
};

/// The differences between how timed and realtime lessons count.
struct AlignmentRules {
  std::function<void(int asked, int written)> count_correct;
  std::function<void(int written)> count_incorrect;
  /// Whether a jump over n entries counts as n skipped or repeated ones; otherwise as n - 1.
  bool counts_whole_jump = false;
  /// Whether, near the end, something written that didn't match is compared with the next item too.
  bool retries_mismatch = false;
};

/// Walks along both sides and counts each thing written as correct or not. Where the student has
/// left out or repeated a stretch, the walk goes on at the nearest place at which three in a row
/// match.
void AlignLesson(const LessonComparison& lesson, const AlignmentRules& rules, LessonScore& score);

}  // namespace quorvex
