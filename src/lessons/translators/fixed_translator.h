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

  /// Judges a stroke. One that goes on with the current item or completes it also changes
  /// `pending_keys_`.
  Verdict Judge(const StenoKeys& keys);
  void TakeBackWrongStroke();
  void CompleteItem();
  /// Outlines of the current item that begin with these strokes and have more.
  std::vector<std::string_view> OutlinesContinuing(std::string_view keys) const;
  void ShowNextStroke();

  std::string pending_keys_;             ///< strokes of the current item written so far
  std::optional<StenoKeys> wrong_keys_;  ///< the wrong stroke, until the student has deleted it
  /// The item before was complete, but longer outlines of it have one stroke more. If the student
  /// goes on to write such a stroke, it isn't wrong.
  std::vector<StenoKeys> continuations_;
};

}  // namespace quorvex
