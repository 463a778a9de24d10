#include "core/language/language_rules.h"

#include <utility>

#include "core/language/derived_table.h"
#include "core/language/word_checker.h"

namespace quorvex {
namespace {

struct RulesInForce {
  LanguageRules rules;
  std::uint64_t revision = 1;
  SpellChecker checker;
};

RulesInForce& InForce() {
  static RulesInForce in_force;
  return in_force;
}

}  // namespace

const LanguageRules& GetLanguageRules() { return InForce().rules; }

void SetLanguageRules(LanguageRules rules) {
  InForce().rules = std::move(rules);
  ++InForce().revision;
}

std::uint64_t LanguageRevision() { return InForce().revision; }

void SetSpellChecker(SpellChecker checker) { InForce().checker = std::move(checker); }

bool IsKnownWord(std::string_view word) { return InForce().checker && InForce().checker(word); }

}  // namespace quorvex
