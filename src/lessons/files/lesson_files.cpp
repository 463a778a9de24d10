#include "lessons/files/lesson_files.h"

#include <iomanip>
#include <sstream>

#include "core/files/files.h"
#include "core/files/paths.h"

namespace quorvex {

namespace {

namespace fs = std::filesystem;

constexpr std::string_view kResultsHeader =
    "Crect Incrt CWrds ToWrd Dletd Rpeat Skips JumpF JumpB usWPM toWPM Accrt\r\n";

fs::path Beside(const fs::path& lesson, std::string_view ending) {
  return StoredPath(PathText(lesson.stem()).append(ending), lesson.parent_path());
}

std::string ResultsLine(const LessonScore& score) {
  constexpr int kColumn = 5;
  std::ostringstream line;
  for (const int number :
       {score.correctStrokes, score.incorrectStrokes, score.correctWords, score.lessonWords,
        score.deletedStrokes, score.repeatedEntries, score.skippedEntries, score.jumpsForward,
        score.jumpsBackward, score.userWpm, score.correctWpm}) {
    line << std::setw(kColumn) << number << ' ';
  }
  return line.str() + score.accuracy + "\r\n";
}

}  // namespace

LessonFiles::LessonFiles(const fs::path& lesson)
    : transcript(lesson),
      dictionary(Beside(lesson, ".dix")),
      audio(Beside(lesson, ".mp3")),
      results(Beside(lesson, "Results.txt")) {}

Result InstallLesson(const LessonFiles& lesson, const fs::path& folder) {
  Result outcome;
  std::error_code error;
  if (fs::equivalent(lesson.transcript.parent_path(), folder, error)) return outcome;
  for (const fs::path& file : {lesson.transcript, lesson.dictionary, lesson.audio}) {
    if (file != lesson.transcript && !IsRegularFile(file)) continue;
    Result copied = CopyFileWhole(file, StoredPath(PathText(file.filename()), folder));
    if (outcome) outcome = std::move(copied);
  }
  return outcome;
}

Result AppendLessonResult(const LessonFiles& lesson, const LessonScore& score) {
  std::string results(kResultsHeader);
  if (PathExists(lesson.results)) {
    if (Result read = ReadWholeFile(lesson.results, results); !read) return read;
  }
  return ReplaceFile(lesson.results, results + ResultsLine(score));
}

}  // namespace quorvex
