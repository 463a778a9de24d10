#pragma once

#include <string>

#include "document/model/doc_handle.h"

namespace quorvex {

/// Fills a template from the next paragraph with text. "M:*" gives its speaker's name in small
/// letters, "C:*" the name as it stands. Otherwise the template is a pattern whose match is taken
/// over: "*" any text, "[...]" matched but left out, "<...>" added, "_" takes the next character as
/// it is. Without a match the template comes back unchanged.
std::u16string ExpandSpeakerWildcards(const CDocHandle& at, std::u16string pattern);

}  // namespace quorvex
