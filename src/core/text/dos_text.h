#pragma once

#include <string>
#include <string_view>

namespace quorvex {

/// From the DOS code page that goes with the user's.
std::u16string DosToWide(std::string_view text);

}  // namespace quorvex
