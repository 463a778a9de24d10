#pragma once

#include <string>
#include <string_view>

namespace quorvex {

/// Lines of 76 characters with CR LF between them.
std::string EncodeBase64(std::string_view bytes);
/// Empty when the text isn't Base64; line ends and blanks are passed over.
std::string DecodeBase64(std::string_view text);

}  // namespace quorvex
