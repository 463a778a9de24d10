#pragma once

#include <cstdint>
#include <optional>

#include "core/language/language_rules.h"

namespace quorvex {

/// Grows whenever the rules in force are replaced.
std::uint64_t LanguageRevision();

/// A lookup table made of the rules in force, made anew when they have changed.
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
