#include "settings/rules/one_stroke_rule.h"

namespace quorvex {

std::vector<OneStrokeRule> ParseOneStrokeRules(const StringList& lines, LayoutId layout) {
  std::vector<OneStrokeRule> rules;
  for (const auto& line : lines) {
    const auto steno = LineValue(line);
    const auto comma = steno.find(',');
    OneStrokeRule rule;
    rule.text = LineKey(line);
    rule.mask = KeysAt(EncodeStenoText(layout, steno.substr(0, comma)), 0);
    if (rule.text.empty() || rule.mask.IsEmpty()) continue;
    rule.is_prefix = !rule.text.starts_with('^');
    if (comma != std::string_view::npos) {
      auto others = steno.substr(comma + 1);
      rule.others_required = others.starts_with('+');
      if (rule.others_required) others.remove_prefix(1);
      rule.others = KeysAt(EncodeStenoText(layout, others), 0);
      for (std::size_t i = 0; i < rule.others.bytes.size(); ++i) {
        rule.others.bytes[i] &= static_cast<std::uint8_t>(~rule.mask.bytes[i]);
      }
    }
    rules.push_back(std::move(rule));
  }
  return rules;
}

}  // namespace quorvex
