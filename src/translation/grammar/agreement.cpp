#include "translation/grammar/agreement.h"

#include "core/language/affixes.h"
#include "core/language/language_rules.h"
#include "settings/user_settings.h"
#include "translation/grammar/french_sentence.h"
#include "translation/grammar/italian_endings.h"

namespace quorvex {

void ApplyGrammar(CTranEntry& unit, TranState& state, const TranslationSettings& settings,
                  const GrammarTrace& trace) {
  const bool is_french = settings.language == kFrench;
  if (!settings.adjust_grammar || (!is_french && settings.language != kItalian)) return;
  // The unit is looked at again when what waits before it has been written.
  const bool has_to_wait = state.conflict.IsWaiting() ||
                           (state.held.IsWaiting() && state.held.kind != UnitKind::kPrefix);
  if (has_to_wait) return;

  const std::string written = unit.text;
  switch (unit.code) {
    case TranCode::kCommaMark:
    case TranCode::kDashMark:
      state.grammar = {};
      break;
    case TranCode::kPrefix:
      if (is_french) french::FollowPrefix(unit, state.grammar);
      break;
    case TranCode::kSuffix:
      if (is_french) french::AgreeSuffix(unit.text, state.grammar);
      break;
    case TranCode::kText:
    case TranCode::kGroupWord:
    case TranCode::kSingularMeasure:
    case TranCode::kPluralMeasure:
      if (written.empty()) break;
      if (is_french) {
        french::AgreeWord(unit, state.grammar);
      } else {
        italian::AgreeWord(unit, state);
      }
      break;
    default:
      break;
  }
  if (trace && unit.text != written) trace(written + " --> " + unit.text);
}

std::string WithEnding(std::string_view word, std::string ending) {
  const auto lost = static_cast<std::size_t>(AttachSuffix(word, ending));
  return std::string(word.substr(0, word.size() - std::min(lost, word.size()))) + ending;
}

}  // namespace quorvex
