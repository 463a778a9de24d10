#pragma once

#include <string>
#include <string_view>

namespace quorvex {

// What a PDF reader is asked to do. Names and words are only ever text in these scripts.

/// For an outline item: opens the embedded file of this name.
std::u16string OpenFileFromOutlineScript(std::u16string_view name);
/// The same for an area of a page.
std::u16string OpenFileFromPageScript(std::u16string_view name);
/// Searches the document for a whole word.
std::u16string SearchScript(std::u16string_view word);

}  // namespace quorvex
