#pragma once

#include <string>

#include "document/model/doc_handle.h"

namespace quorvex {

/// Fills a template from the next paragraph that isn't a print command. "M:*" becomes the name of
/// its speaker in small letters, "C:*" the name as it stands. Any other template with "*" is a
/// pattern, and the result is the text that matches it: "*" stands for any text, "[...]" has to
/// match but is left out, "<...>" is added, and "_" takes the next character literally. Without a
/// match the template is returned unchanged.
std::u16string ExpandSpeakerWildcards(const CDocHandle& at, std::u16string pattern);

}  // namespace quorvex
