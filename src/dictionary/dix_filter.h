#pragma once

#include <memory>
#include <string>

#include "dictionary/dix_entry.h"

namespace quorvex {

/// Two searches that an entry has to pass, one in its steno and one in its text. Both are regular
/// expressions found anywhere; an empty one lets everything pass, an invalid one nothing. A text
/// pattern without capitals finds them too.
class DixFilter {
 public:
  DixFilter() = default;
  DixFilter(const std::string& steno_pattern, const std::string& text_pattern);

  /// Whether there is anything that an entry has to pass.
  bool IsActive() const { return patterns_ != nullptr; }
  bool Matches(const DixEntry& entry) const;

 private:
  struct Patterns;
  std::shared_ptr<const Patterns> patterns_;
};

}  // namespace quorvex
