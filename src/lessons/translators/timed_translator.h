#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "lessons/translators/lesson_translator.h"

namespace quorvex {

/// Strokes of the student that belong together.
struct LessonEntry {
  std::string keys;
  std::string dixText;  ///< empty for an untranslated stroke
  std::string output;   ///< what it has added to the student's text
};

/// The student writes freely along with a text that appears at a set pace. Strokes are translated
/// at once by the lesson's dictionary, and held against the lesson when it stops.
class CLessonTranslatorTimed final : public CLessonTranslator {
 public:
  using CLessonTranslator::CLessonTranslator;

  void SetLesson(LessonScript script) override;
  void OnStroke(const StenoKeys& keys) override;
  void Score() override;
  void Reset() override { entries_.clear(); }

 private:
  /// Takes the last entries off the board and returns their strokes: the next may join them.
  std::string TakeBackRecentEntries();
  LessonEntry TranslateFirst(std::string_view keys) const;
  /// Of the lesson's longest outline that these keys begin with. The dictionary may lack it.
  int CountStrokesOfItem(std::string_view keys) const;
  /// How the lesson shows this outline where it last came, or is about to; empty when nowhere.
  std::string FindItemText(const std::string& keys) const;
  bool DetectTimedLessonEnd() const;

  std::vector<LessonEntry> entries_;
  std::unordered_map<std::string, std::vector<std::size_t>> items_by_outline_;  ///< ascending
};

/// Puts marks in the place of their commands. False when the text has none.
bool ApplyPunctuationCommands(std::string& text);

}  // namespace quorvex
