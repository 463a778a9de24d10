#pragma once

#include <string_view>

namespace quorvex {

class CDocHandle;

/// Whether the last witness who was sworn in before this paragraph has the name. What a witness
/// says from there on is his.
bool IsLastSworn(const CDocHandle& at, std::u16string_view name);

}  // namespace quorvex
