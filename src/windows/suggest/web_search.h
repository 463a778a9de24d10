#pragma once

#include <QString>
#include <string_view>

namespace quorvex {

// These open the user's browser. If that isn't possible, the user is told.

void SearchTheWeb(std::u16string_view words);
QString WhyNoSupport();
/// As above, but asks for the address of the support pages first.
void OnInternetSupport();

}  // namespace quorvex
