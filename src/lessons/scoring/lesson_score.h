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
  int lessonWords = 0;  ///< presented ones; only realtime lessons count them
  int deletedStrokes = 0;
  int repeatedEntries = 0;
  int skippedEntries = 0;
  int jumpsForward = 0;
  int jumpsBackward = 0;

  // What follows from these at the end.
  int userWpm = 0;
  int correctWpm = 0;
  std::string accuracy;

  void ComputeAccuracyAndSpeeds(LessonKind kind, std::chrono::seconds elapsed);
};

}  // namespace quorvex
