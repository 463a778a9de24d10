#include "lessons/lesson_board.h"

#include "core/time/clock.h"

namespace quorvex {

namespace {

std::string TapeLine(LayoutId layout, const StenoKeys& keys) {
  return StrokeToStenoText({.layout = layout, .keys = keys}, StenoForm::kTape) + "\r\n";
}

}  // namespace

void LessonBoard::EraseStudentText(std::size_t count) {
  studentText.resize(studentText.size() - std::min(count, studentText.size()));
}

void LessonBoard::AppendStudentSteno(const StenoKeys& keys) {
  studentSteno += TapeLine(layout, keys);
}

void LessonBoard::NoteStrokeTime() { lastStrokeTime = Clock::Get().Steady(); }

void LessonBoard::ShowLessonText(const LessonItem& item) {
  if (!options.HasTextPane()) return;
  if (options.speed == LessonOptions::kOneItemAtATime) lessonText.clear();
  // In a lesson without steno the items are bare words, which have no blank of their own.
  if (item.outlines.empty() && !lessonText.empty()) lessonText += ' ';
  lessonText += item.text;
  current_text = item.text.size();
}

void LessonBoard::ShowLessonSteno(const LessonItem& item) {
  if (!options.HasStenoPane()) return;
  if (options.speed == LessonOptions::kOneItemAtATime) lessonSteno.clear();
  const std::size_t before = lessonSteno.size();
  for (std::size_t i = 0; !item.outlines.empty() && i < StrokeCount(item.outlines[0]); ++i) {
    lessonSteno += TapeLine(layout, KeysAt(item.outlines[0], i));
  }
  current_steno = lessonSteno.size() - before;
}

}  // namespace quorvex
