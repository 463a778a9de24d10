#pragma once

#include <memory>
#include <string>

#include "dictionary/dix_entry.h"

namespace quorvex {

/// A search in the steno and one in the text; an entry has to match both. Each is a regular
/// expression that may match anywhere. An empty one matches every entry, an invalid one none. A
/// text pattern without capitals also finds text that has them.
class DixFilter {
 public:
  DixFilter() = default;
  DixFilter(const std::string& steno_pattern, const std::string& text_pattern);

  /// Whether the filter holds any entry back.
  bool IsActive() const { return patterns_ != nullptr; }
  bool Matches(const DixEntry& entry) const;

 private:
  struct Patterns;
  std::shared_ptr<const Patterns> patterns_;
};

}  // namespace quorvex
