#pragma once

#include <string>
#include <string_view>

namespace quorvex {

/// In the user's code page, for readers outside of this program. A letter that the code page lacks
/// loses its accent or stroke and is no "?" in the midst of a name: "Łódź" becomes "Lódz". Every
/// character gives one byte.
std::string ToNearestLetters(std::u16string_view text);
/// The nearest ASCII letter, for those who know nothing else; "?" where nothing is near.
char ToNearestAscii(char16_t character);

}  // namespace quorvex
