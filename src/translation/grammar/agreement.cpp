#include "translation/grammar/agreement.h"

#include "core/language/affixes.h"
#include "core/language/language_rules.h"
#include "settings/user_settings.h"
#include "translation/grammar/french_endings.h"
#include "translation/grammar/french_words.h"
#include "translation/grammar/italian_endings.h"

namespace quorvex {

void ApplyGrammar(CTranEntry& unit, TranState& state, const TranslationSettings& settings,
                  const GrammarTrace& trace) {
  // The unit is looked at again when what waits before it has been written.
  const bool has_to_wait = state.conflict.IsWaiting() ||
                           (state.held.IsWaiting() && state.held.kind != UnitKind::kPrefix);
  if (!settings.adjust_grammar || has_to_wait) return;
  const bool is_french = settings.language == kFrench;
  if (unit.code == TranCode::kSuffix && is_french)
    french::AgreeSuffix(unit.text, state.grammar.subject);
  const bool is_word = unit.code == TranCode::kText || unit.code == TranCode::kGroupWord;
  if (!is_word || unit.text.empty()) return;

  const std::string written = unit.text;
  french::Word word{.context = state.grammar.flags};
  if (is_french) word = french::ReadWord(unit, state);
  if (word.context != 0 && !word.invariant) {
    const std::string reading = trace ? written + " = " + french::Describe(word) : std::string();
    french::AgreeWord(unit.text, word, state);
    if (trace) trace(reading + "--> " + unit.text);
  }
  if (settings.language == kItalian) italian::AgreeWord(unit, state.grammar.register_mark);
}

std::string WithEnding(std::string_view word, std::string ending) {
  const auto lost = static_cast<std::size_t>(AttachSuffix(word, ending));
  return std::string(word.substr(0, word.size() - std::min(lost, word.size()))) + ending;
}

}  // namespace quorvex
