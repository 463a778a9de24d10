#pragma once

#include <string>
#include <string_view>

namespace quorvex {

/// Whether the bytes of all links to writers go to the log, as the user's setting "PortLog" says.
void SetPortLog(bool on);
bool IsPortLogOn();

/// Two hexadecimal digits for each byte.
std::string HexBytes(std::string_view bytes, std::string_view separator = {});
/// Readable characters as they are, others as "\x0D".
std::string EscapedBytes(std::string_view bytes);

}  // namespace quorvex
