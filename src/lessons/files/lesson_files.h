#pragma once

#include <filesystem>

#include "core/result.h"
#include "lessons/scoring/lesson_score.h"

namespace quorvex {

/// The files of a lesson, which lie beside its transcript under the same name, in any letter case.
/// Only the transcript has to be there.
struct LessonFiles {
  explicit LessonFiles(const std::filesystem::path& lesson);

  std::filesystem::path transcript;
  std::filesystem::path dictionary;
  std::filesystem::path audio;
  std::filesystem::path results;
};

/// Copies a lesson with its dictionary and its audio into the folder, over files of the same names.
/// If one file fails, the others are copied all the same.
Result InstallLesson(const LessonFiles& lesson, const std::filesystem::path& folder);

/// Adds a line with the score of one run to the lesson's results; a new file begins with the names
/// of the columns.
Result AppendLessonResult(const LessonFiles& lesson, const LessonScore& score);

}  // namespace quorvex
