#pragma once

#include <string>
#include <unordered_map>
#include <vector>

#include "lessons/translators/lesson_translator.h"

namespace quorvex {

/// Strokes of the student that were translated together.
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
  /// Takes the last entries off the board and returns their strokes, which are translated again
  /// together with the next stroke, since they may form a longer entry with it.
  std::string TakeBackRecentEntries();
  LessonEntry TranslateFirst(std::string_view keys) const;
  /// How many strokes the longest outline of the lesson has that `keys` begin with. The dictionary
  /// may lack such an outline.
  int CountStrokesOfItem(std::string_view keys) const;
  /// The lesson's own text for this outline: that of the last item presented that has it, or of the
  /// next item. Empty when there is none.
  std::string FindItemText(const std::string& keys) const;
  bool DetectTimedLessonEnd() const;

  std::vector<LessonEntry> entries_;
  /// Indexes of the items that have this outline, ascending.
  std::unordered_map<std::string, std::vector<std::size_t>> items_by_outline_;
};

/// Replaces punctuation commands such as "{.}" by their marks. False when the text has none.
bool ApplyPunctuationCommands(std::string& text);

}  // namespace quorvex
