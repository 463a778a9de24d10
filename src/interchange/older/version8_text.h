#pragma once

#include <string>
#include <string_view>

#include "document/model/doc_handle.h"

namespace quorvex {

/// Writes the text of a record of version 8 into an empty paragraph that has its strokes and its
/// format already. A text that begins with "+" joins the paragraph to the one before.
void WriteVersion8Text(CDocHandle& at, std::string_view text);

/// A blank of a form in our spelling, as wide as it was: "{<NAME____}" becomes "{L<NAME~~~}", with
/// locked spaces.
std::string ConvertFieldText(std::string_view field);

}  // namespace quorvex
