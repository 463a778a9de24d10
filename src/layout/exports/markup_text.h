#pragma once

#include <string>
#include <string_view>

namespace quorvex {

/// Text for HTML and XML in plain ASCII: nothing in it can be taken for a tag, and other letters
/// are character references. Control characters but the tab are left out.
std::string EscapeMarkup(std::u16string_view text);

}  // namespace quorvex
