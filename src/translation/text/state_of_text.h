#pragma once

#include <string>

#include "document/model/doc_handle.h"
#include "translation/text/tran_state.h"

namespace quorvex {

/// The state in which the text before a position has left the output stage, as far as the text
/// tells: whether a sentence goes on, who asks the questions, what is due before the next word.
TranState ReadStateOfText(const CDocHandle& end);

/// Who asks the questions behind this by-line; empty if the paragraph is none.
std::string ReadByLine(const CEngDoc& document, const CParagraph& paragraph);

/// The part of it that says what the next paragraph will be.
SpeakersInText ReadSpeakers(const CDocHandle& at);

/// Lets the state know what the sentence before the position has said, and the one before it has
/// asked: that tells how a number is written, and what mark ends the sentence.
void FollowSaidWords(const CDocHandle& at, TranState& state);

/// The last word as its entry would have it: "p.m." has its period.
std::string ReadLastWord(const CDocHandle& end);

/// The unit that was written last, as far as the text that ends here tells: what it demands of the
/// next word, such as a space or a capital. `blanks` is how many blanks were erased behind it.
CTranEntry ReadLastUnit(const CDocHandle& end, int blanks = 0);

/// Whether a text such as "Exhibit No. ", which ends here, awaits its last words.
bool AwaitsWords(const CDocHandle& end);

/// Whether the first word of the position's paragraph begins a sentence. A fixed line goes on with
/// that of the line before.
bool BeginsSentence(CDocHandle at);

}  // namespace quorvex
