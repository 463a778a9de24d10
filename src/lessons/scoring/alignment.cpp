#include "lessons/scoring/alignment.h"

#include <algorithm>
#include <optional>

namespace quorvex {

namespace {

/// This many matches in a row tell where in the lesson the student is.
constexpr int kRun = 3;

bool RunMatches(const LessonComparison& lesson, int asked, int written) {
  for (int k = 0; k < kRun; ++k) {
    if (!lesson.matches(asked + k, written + k)) return false;
  }
  return true;
}

/// How far from `asked` the nearest run of matches is; negative when it is further back. Of two at
/// the same distance, the one ahead is taken.
std::optional<int> FindJump(const LessonComparison& lesson, int asked, int written) {
  const int ahead = lesson.asked - kRun - asked;
  for (int distance = 1; distance <= std::max(ahead, asked); ++distance) {
    if (distance <= ahead && RunMatches(lesson, asked + distance, written)) return distance;
    if (distance <= asked && RunMatches(lesson, asked - distance, written)) return -distance;
  }
  return std::nullopt;
}

void CountJump(int jump, const AlignmentRules& rules, LessonScore& score) {
  const int passed = std::abs(jump) - (rules.counts_whole_jump ? 0 : 1);
  ++(jump > 0 ? score.jumpsForward : score.jumpsBackward);
  (jump > 0 ? score.skippedEntries : score.repeatedEntries) += passed;
}

}  // namespace

int LessonComparison::CountMatches(int count, int first_asked, int first_written) const {
  int matching = 0;
  for (int k = 0; k < count; ++k) matching += matches(first_asked + k, first_written + k);
  return matching;
}

bool LessonComparison::ReachesEnd() const {
  constexpr int kTail = 10;
  constexpr int kEnoughOfTail = 8;
  const int shorter = std::min(asked, written);
  if (shorter < kRun || !RunMatches(*this, asked - kRun, written - kRun)) return false;
  return shorter < kTail || CountMatches(kTail, asked - kTail, written - kTail) >= kEnoughOfTail;
}

void AlignLesson(const LessonComparison& lesson, const AlignmentRules& rules, LessonScore& score) {
  int asked = 0;
  int written = 0;
  const auto judge = [&] {
    const bool is_correct = lesson.matches(asked, written);
    is_correct ? rules.count_correct(asked, written) : rules.count_incorrect(written);
    return is_correct;
  };

  for (; lesson.asked - asked > kRun && lesson.written - written > kRun; ++asked, ++written) {
    if (!RunMatches(lesson, asked, written)) {
      if (const std::optional<int> jump = FindJump(lesson, asked, written)) {
        CountJump(*jump, rules, score);
        asked += *jump;
      }
    }
    judge();
  }
  for (; asked < lesson.asked && written < lesson.written; ++asked) {
    if (judge() || !rules.retries_mismatch) ++written;
  }
  for (; written < lesson.written; ++written) rules.count_incorrect(written);
  if (asked < lesson.asked) {
    ++score.jumpsForward;
    score.skippedEntries += lesson.asked - asked;
  }
}

}  // namespace quorvex
