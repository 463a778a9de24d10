#pragma once

#include <string_view>

namespace quorvex {

/// What stands behind the label of a question or an answer: "(BY MR. X)" of "Q.  (BY MR. X)". All
/// of it when there is no such label, since somebody may have said it.
std::u16string_view WordsBehindLabel(std::u16string_view text);
/// The same for what the other program has written there by itself. Nobody has said that, so a word
/// with a mark is the label in whatever language: "R.", "RÉPONSE :".
std::u16string_view WordsBehindGivenLabel(std::u16string_view text);

/// Whether a paragraph that begins like this may yet turn out to begin with such a label, or with
/// the one that it has here.
bool MayBecomeLabel(std::u16string_view start, std::u16string_view own);

}  // namespace quorvex
