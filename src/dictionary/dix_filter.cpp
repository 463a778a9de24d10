#include "dictionary/dix_filter.h"

#include <algorithm>
#include <boost/regex.hpp>
#include <optional>

#include "core/text/chars.h"

namespace quorvex {

struct DixFilter::Patterns {
  bool valid = true;
  bool any_case = false;
  std::optional<boost::regex> steno;
  std::optional<boost::regex> text;
};

namespace {

/// Compiles a pattern. Returns nothing when it is invalid.
std::optional<boost::regex> Compile(const std::string& pattern, bool any_case) {
  try {
    return boost::regex(pattern,
                        any_case ? boost::regex::perl | boost::regex::icase : boost::regex::perl);
  } catch (const std::runtime_error&) {
    return {};
  }
}

bool Holds(const std::string& text, const boost::regex& pattern) {
  try {
    return boost::regex_search(text, pattern);
  } catch (const std::runtime_error&) {
    return false;  // the search was given up, since this pattern would need too many steps
  }
}

}  // namespace

DixFilter::DixFilter(const std::string& steno_pattern, const std::string& text_pattern) {
  if (steno_pattern.empty() && text_pattern.empty()) return;
  Patterns patterns;
  if (!steno_pattern.empty()) {
    patterns.steno = Compile(steno_pattern, false);
    patterns.valid = patterns.steno.has_value();
  }
  if (!text_pattern.empty()) {
    patterns.any_case = std::ranges::none_of(text_pattern, [](char c) { return IsUpperLetter(c); });
    patterns.text = Compile(text_pattern, patterns.any_case);
    patterns.valid = patterns.valid && patterns.text;
  }
  patterns_ = std::make_shared<Patterns>(std::move(patterns));
}

bool DixFilter::Matches(const DixEntry& entry) const {
  if (!patterns_) return true;
  const auto& [valid, any_case, steno, text] = *patterns_;
  if (!valid) return false;
  // The text is compared first, because steno has to be decoded for it.
  if (text && !Holds(any_case ? ToLowerCase(entry.text) : entry.text, *text)) return false;
  if (!steno) return true;
  return Holds(entry.IsTextKey() ? entry.key : KeysToStenoText(entry.GetLayout(), entry.key, ' '),
               *steno);
}

}  // namespace quorvex
