#include "lessons/scoring/lesson_score.h"

#include <array>
#include <charconv>

namespace quorvex {

namespace {

std::string AccuracyText(int correct, int base) {
  constexpr int kPercent = 100;
  if (base <= 0) return "00.0%";
  const auto share = static_cast<float>(static_cast<double>(correct) / base * kPercent);
  if (share > kPercent) return "ERR";
  // With a decimal point in every language: it goes into a file.
  std::array<char, 16> digits{};
  const auto written = std::to_chars(digits.data(), digits.data() + digits.size(), share,
                                     std::chars_format::fixed, 1);
  return std::string(digits.data(), written.ptr) + '%';
}

int PerMinute(int words, std::chrono::seconds elapsed) {
  using namespace std::chrono_literals;
  return elapsed <= 0s ? 0 : static_cast<int>(std::int64_t{words} * 60s / elapsed);
}

}  // namespace

void LessonScore::ComputeAccuracyAndSpeeds(LessonKind kind, std::chrono::seconds elapsed) {
  userWpm = correctWpm = PerMinute(correctWords, elapsed);
  switch (kind) {
    case LessonKind::kFixed:
      accuracy = AccuracyText(correctStrokes, correctStrokes + incorrectStrokes);
      break;
    case LessonKind::kTimed:
      accuracy = AccuracyText(correctWords, correctWords + wrongWords);
      userWpm = PerMinute(correctWords + wrongWords, elapsed);
      break;
    case LessonKind::kRealtime:
      accuracy = AccuracyText(correctWords, lessonWords + wrongWords);
      break;
  }
}

}  // namespace quorvex
