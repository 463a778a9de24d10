#pragma once

#include <string>
#include <string_view>

namespace quorvex {

/// Base64 in lines of 76 characters, with CR LF between them.
std::string EncodeBase64(std::string_view bytes);
/// The bytes of a Base64 text; empty when it isn't one. Line ends and blanks are ignored.
std::string DecodeBase64(std::string_view text);

}  // namespace quorvex
