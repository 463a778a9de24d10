#pragma once

#include <functional>
#include <string>

#include "document/model/doc_handle.h"

namespace quorvex {

/// Whether the mark at the index was written by a stroke of its own, by the program, or by somebody
/// who has typed it behind a word. The period of "Mr." belongs to its word, so it ends no sentence.
bool StandsForItself(const CParagraph& paragraph, int index);

/// Whether the period is that of "Exhibit No." and not the end of "He said no."
bool IsOfNumberSign(const CParagraph& paragraph, int period);

/// Goes through a paragraph up to `end`. `use` gets each word, and the comma or the end of the
/// sentence that stands behind it; 0 if there is none. Such an end may stand alone.
void ForEachSaidWord(const CParagraph& paragraph, int end,
                     const std::function<void(const std::string& word, char16_t mark)>& use);

/// The mark that the words of the sentence before a position ask for at its end; 0 when they don't
/// tell.
char16_t FindMarkOfSentence(const CDocHandle& end);

}  // namespace quorvex
