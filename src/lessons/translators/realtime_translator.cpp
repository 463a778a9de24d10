#include "lessons/translators/realtime_translator.h"

#include <utility>

#include "lessons/scoring/alignment.h"

namespace quorvex {

namespace {

LessonComparison CompareWords(std::span<const LessonItem> asked, std::string_view text) {
  std::vector<std::string> words = SplitAtWhiteSpace(text);
  const auto count = static_cast<int>(words.size());
  return {static_cast<int>(asked.size()), count,
          [asked, words = std::move(words)](int item, int word) {
            return asked[item].text == words[word];
          }};
}

/// Compares the steno keys only, not the extra keys that some machines have.
bool HaveSameStenoKeys(const StenoKeys& one, const StenoKeys& other) {
  constexpr std::size_t kBytesOfStenoKeys = 3;
  return std::equal(one.bytes.begin(), one.bytes.begin() + kBytesOfStenoKeys, other.bytes.begin());
}

}  // namespace

void CLessonTranslatorRT::OnStroke(const StenoKeys& keys) {
  if (!board_.running) return;
  board_.NoteStrokeTime();
  pending_strokes_.push_back(keys);
}

void CLessonTranslatorRT::OnText(std::string_view text) {
  if (!board_.running || board_.ended) return;
  // The translation goes on from run to run. What it now ends is a sentence that the last run left
  // open, and that is no part of this one.
  if (board_.studentText.empty() && (text == "." || text == "?")) return;
  ShowPendingStrokes();
  text.starts_with('\b') ? board_.EraseStudentText(1) : board_.AppendStudentText(text);
  if (script().IsAllPresented() && DetectRealtimeLessonEnd()) board_.ended = true;
}

void CLessonTranslatorRT::ShowPendingStrokes() {
  for (const StenoKeys& keys : std::exchange(pending_strokes_, {})) {
    board_.AppendStudentSteno(keys);
    if (HaveSameStenoKeys(keys, delete_keys_)) ++board_.score.deletedStrokes;
  }
}

bool CLessonTranslatorRT::DetectRealtimeLessonEnd() const {
  return CompareWords(script().items(), board_.studentText).ReachesEnd();
}

void CLessonTranslatorRT::Score() {
  const LessonComparison lesson = CompareWords(script().Presented(), board_.studentText);
  LessonScore& score = board_.score;
  score.lessonWords = lesson.asked;
  AlignmentRules rules;
  rules.count_correct = [&](int, int) {
    ++score.correctStrokes;
    ++score.correctWords;
  };
  rules.count_incorrect = [&](int) {
    ++score.incorrectStrokes;
    ++score.wrongWords;
  };
  rules.counts_whole_jump = rules.retries_mismatch = true;
  AlignLesson(lesson, rules, score);
}

}  // namespace quorvex
