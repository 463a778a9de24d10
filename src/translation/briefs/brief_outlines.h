#pragma once

#include <string>
#include <vector>

#include "core/steno/steno.h"

namespace quorvex {

struct TranslationSettings;

/// The user's rules for making briefs, as they hold for one offer.
struct BriefTheory {
  BriefTheory() = default;
  /// After each offer for this text that was turned down, the next mark of the rules is taken:
  /// `retries` says how many there were.
  BriefTheory(const std::vector<std::string>& lines, int retries, LayoutId layout);

  /// Adds the keys that tell a brief from other outlines. False when the rules forbid the outline.
  bool Mark(std::string& key, LayoutId layout, bool allows_numbers) const;

  std::string plain_mark;   ///< keys that are added to each stroke
  std::string number_mark;  ///< the same for outlines with the number bar
  bool needs_several_strokes = false;
  std::vector<std::string> forbidden;  ///< pieces of steno text that no brief may hold
  std::vector<std::string> fixed;      ///< outlines that serve for any text, as keys
};

/// The letters of a phrase that a brief is made of; empty when it gets none.
std::string BriefLetters(std::string phrase, bool allows_numbers);
/// The phrase as the brief's entry has it.
std::string BriefText(std::string phrase, bool allows_numbers);

/// Keys of the outlines that the letters suggest, the best first: initials, the beginning in one
/// stroke, that stroke twice.
std::vector<std::string> BuildOutlines(const std::string& letters,
                                       const TranslationSettings& settings);

}  // namespace quorvex
