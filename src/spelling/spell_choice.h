#pragma once

#include <string>

#include "string_ids/spelling.h"

namespace quorvex {

/// What is wrong at a place of the text. The value of each kind is the id of the string that names
/// it.
enum class FaultKind {
  kSpelling = str::kFoundSpellingAlternates,
  kPunctuation = str::kFoundIncorrectPunctuation,
  kDoubleWord = str::kFoundDoubleWord,
  kDoubleQuestion = str::kFoundDoubleQuestion,
  kDoubleAnswer = str::kFoundDoubleAnswer,
  kDoubleSpeaker = str::kFoundDoubleSpeaker,
  kEmptyParagraph = str::kFoundEmptyParagraph,
};

constexpr bool IsParagraphFault(FaultKind kind) { return kind >= FaultKind::kDoubleQuestion; }

enum class SpellAction {
  kIgnore,
  kChange,
  kDelete,  ///< delete the paragraph's start: join it with the one before
  kGlobal,
  kParagraph,
  kChangeAll,
  kPause,
  kAdd,
  kIgnoreAll,
};

/// What a paragraph is to become. The values of question, answer and speaker are the numbers of
/// their paragraph formats.
enum class ParagraphChoice { kNewParagraph = -1, kAskForType, kQuestion, kAnswer, kSpeaker };

/// What the user wants done about a fault.
struct SpellChoice {
  SpellAction action = SpellAction::kIgnore;
  std::u16string replacement;
  ParagraphChoice paragraph = ParagraphChoice::kAskForType;
};

}  // namespace quorvex
