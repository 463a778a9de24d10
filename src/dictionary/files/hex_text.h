#pragma once

#include <string>
#include <string_view>

namespace quorvex {

/// Two capital hexadecimal digits for each byte.
std::string BytesToHex(std::string_view bytes);
/// Reads pairs of digits; a last single one is left out.
std::string HexToBytes(std::string_view text);

}  // namespace quorvex
