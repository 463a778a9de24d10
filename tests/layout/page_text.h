#pragma once

#include <string>

#include "layout/page.h"

namespace quorvex {

/// A page value as text that a person can check: a row for each line with the place of its letters
/// and every unit with its left edge.
std::string ToText(const Page& page);

}  // namespace quorvex
