#pragma once

#include <string>
#include <string_view>

namespace quorvex {

/// The bytes as text, with two capital hexadecimal digits for each.
std::string BytesToHex(std::string_view bytes);
/// Reads pairs of hexadecimal digits. A single digit at the end is ignored.
std::string HexToBytes(std::string_view text);

}  // namespace quorvex
