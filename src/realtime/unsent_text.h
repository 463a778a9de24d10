#pragma once

#include <utility>
#include <vector>

#include "realtime/held_words.h"

namespace quorvex {

// Text that was written for receivers and waits to go out: the last words, while they may still be
// corrected. A crash must not keep it from them. Files don't say which text was on air, so what
// waits is kept with its paragraph and found again like the words that an output holds.

/// Paragraphs with text that waits, by their ids.
using UnsentText = std::vector<std::pair<int, HeldParagraph>>;

/// What waits behind the last character that has gone out, the last paragraph first.
UnsentText ReadUnsentText(const CDocHandle& sent);

/// The last character, from this one on, before text that was on air.
CDocHandle FindLastUnknown(const CDocHandle& from);
/// Nobody knows any more who has the text between these characters, without the first.
void ForgetAirMarks(const CDocHandle& from, const CDocHandle& to);

}  // namespace quorvex
