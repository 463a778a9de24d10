#pragma once

#include <string>
#include <string_view>

namespace quorvex {

/// Converts text in the DOS code page that belongs to the user's code page.
std::u16string DosToWide(std::string_view text);

}  // namespace quorvex
