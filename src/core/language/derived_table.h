#pragma once

#include <cstdint>
#include <optional>

#include "core/language/language_rules.h"

namespace quorvex {

/// A number that changes whenever the language rules are replaced.
std::uint64_t LanguageRevision();

/// A table that is built from the language rules, and built again after these have changed.
template <typename Table>
const Table& DerivedTable() {
  static std::optional<Table> table;
  static std::uint64_t revision = 0;
  if (!table || revision != LanguageRevision()) {
    table.emplace(GetLanguageRules());
    revision = LanguageRevision();
  }
  return *table;
}

}  // namespace quorvex
