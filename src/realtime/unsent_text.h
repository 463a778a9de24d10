#pragma once

#include <utility>
#include <vector>

#include "realtime/held_words.h"

namespace quorvex {

// Text that was written for receivers and waits to go out: the last words, while they may still be
// corrected. A crash must not keep it from them. Somebody may edit the transcript before realtime
// goes on, so what waits is kept with its paragraph and found again like the words that an output
// holds.

/// Paragraphs with text that waits, by their ids.
using UnsentText = std::vector<std::pair<int, HeldParagraph>>;

/// What waits behind the last character that has gone out, the last paragraph first.
UnsentText ReadUnsentText(const CDocHandle& sent);

/// Whether more than blanks and marks waits.
bool HoldsWords(const UnsentText& unsent);

/// The last character, from this one on, before text that goes out by itself.
CDocHandle FindEndBeforeLiveText(const CDocHandle& from);

}  // namespace quorvex
