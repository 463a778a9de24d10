#pragma once

#include <string>
#include <string_view>

namespace quorvex {

// Text on its way to something on this computer that shows every letter. In the queue of an output
// each unit takes two bytes, and two blanks are one blank: what is redacted there becomes as many.

std::string PackWide(std::u16string_view text);
std::u16string UnpackWide(std::string_view bytes);

}  // namespace quorvex
