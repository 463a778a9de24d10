#pragma once

#include <QString>
#include <string_view>

namespace quorvex {

// Both open the user's browser, or say that they can't.

void SearchTheWeb(std::u16string_view words);
QString WhyNoSupport();
/// Asks for the address of the support pages first.
void OnInternetSupport();

}  // namespace quorvex
