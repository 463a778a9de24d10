#pragma once

#include <vector>

#include "lessons/translators/lesson_translator.h"

namespace quorvex {

/// The student writes through the program's own translation, whose text is held against the lesson
/// word by word. Every item is one word.
class CLessonTranslatorRT final : public CLessonTranslator {
 public:
  using CLessonTranslator::CLessonTranslator;

  void OnStroke(const StenoKeys& keys) override;
  /// `text` is what the translation adds; "\b" takes back one character.
  void OnText(std::string_view text) override;
  void Score() override;
  void Reset() override { pending_strokes_.clear(); }

 private:
  void ShowPendingStrokes();
  bool DetectRealtimeLessonEnd() const;

  std::vector<StenoKeys> pending_strokes_;  ///< strokes since the last text
};

}  // namespace quorvex
