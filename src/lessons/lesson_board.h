#pragma once

#include <chrono>
#include <optional>
#include <string>
#include <string_view>

#include "core/steno/steno.h"
#include "lessons/scoring/lesson_score.h"
#include "lessons/script/lesson_options.h"
#include "lessons/script/lesson_script.h"

namespace quorvex {

/// All that is shown and counted in one run of a lesson. The translators write it, the player shows
/// it.
struct LessonBoard {
  LessonBoard(LessonOptions lesson_options, LayoutId keyboard)
      : options(std::move(lesson_options)), layout(keyboard) {}

  LessonOptions options;
  LayoutId layout;

  // The texts of the four panes; lines end in "\r\n".
  std::string lessonText;
  std::string lessonSteno;
  std::string studentText;
  std::string studentSteno;
  /// How many bytes at the end of `lessonText` and `lessonSteno` belong to the current item.
  std::size_t current_text = 0;
  std::size_t current_steno = 0;

  // What the picture of the keyboard shows.
  StenoKeys expected;
  StenoKeys pressed;

  LessonScore score;
  bool running = false;
  bool ended = false;
  /// When the student last wrote a stroke that may be the last of the lesson.
  std::optional<std::chrono::steady_clock::time_point> lastStrokeTime;

  void AppendStudentText(std::string_view text) { studentText += text; }
  void EraseStudentText(std::size_t count);
  void AppendStudentSteno(const StenoKeys& keys);
  void NoteStrokeTime();

  void ShowExpectedStroke(const StenoKeys& keys) { expected = pressed = keys; }
  /// Shows the keys of a wrong stroke beside the expected ones, which stay.
  void ShowWrongStroke(const StenoKeys& keys) { pressed = keys; }
  void ShowLessonText(const LessonItem& item);
  void ShowLessonSteno(const LessonItem& item);
};

}  // namespace quorvex
