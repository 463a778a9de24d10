#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/steno/steno.h"
#include "settings/rules/rule_lists.h"

namespace quorvex {

/// A prefix or suffix that is written inside the word's own stroke, by adding keys to it.
struct OneStrokeRule {
  std::string text;  ///< with "^" on the side where it joins the word
  StenoKeys mask;    ///< the keys that are added to the word's stroke
  StenoKeys others;  ///< further keys of the stroke, which decide whether the rule holds
  bool others_required = false;  ///< at least one of `others` must be down; otherwise none may be
  bool is_prefix = false;
};

/// Reads the lines "text=mask,others" of the list kOnestroke.
std::vector<OneStrokeRule> ParseOneStrokeRules(const StringList& lines, LayoutId layout);

}  // namespace quorvex
