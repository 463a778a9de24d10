#pragma once

#include <optional>
#include <string>
#include <vector>

#include "lessons/translators/lesson_translator.h"

namespace quorvex {

/// The student writes item by item, led by the keyboard on the board. Every stroke is judged at
/// once, and after a wrong one nothing is taken but the delete stroke.
class CLessonTranslatorFixed final : public CLessonTranslator {
 public:
  using CLessonTranslator::CLessonTranslator;

  void OnStroke(const StenoKeys& keys) override;
  void OnPause() override;
  void Reset() override;

 private:
  enum class Verdict { kIgnored, kWrong, kGoesOn, kCompletes };

  /// Also moves on within the item.
  Verdict Judge(const StenoKeys& keys);
  void TakeBackWrongStroke();
  void CompleteItem();
  /// Of the current item, those that are longer than these strokes and begin with them.
  std::vector<std::string_view> OutlinesContinuing(std::string_view keys) const;
  void ShowNextStroke();

  std::string pending_keys_;             ///< what has been written of the current item
  std::optional<StenoKeys> wrong_keys_;  ///< until it has been deleted
  /// Last strokes of longer outlines of the item before, which was complete without them.
  std::vector<StenoKeys> continuations_;
};

}  // namespace quorvex
