#pragma once

#include <chrono>
#include <string>

#include "lessons/script/lesson_options.h"

namespace quorvex {

/// What is counted in one run of a lesson.
struct LessonScore {
  int correctStrokes = 0;
  int incorrectStrokes = 0;
  int correctWords = 0;
  int wrongWords = 0;
  int lessonWords = 0;  ///< words that were presented; counted in realtime lessons only
  int deletedStrokes = 0;
  int repeatedEntries = 0;
  int skippedEntries = 0;
  int jumpsForward = 0;
  int jumpsBackward = 0;

  // Computed from the counts above when the lesson ends.
  int userWpm = 0;
  int correctWpm = 0;
  std::string accuracy;

  void ComputeAccuracyAndSpeeds(LessonKind kind, std::chrono::seconds elapsed);
};

}  // namespace quorvex
