#pragma once

#include <string>

#include "core/text/chars.h"
#include "document/model/doc_handle.h"

namespace quorvex {

inline bool IsOnWord(const CDocHandle& at) {
  return !at.IsAtParagraphEnd() && IsWordChar(at.GetChar());
}

/// Whether the character at the position belongs to a word as a reader sees it: "J.D." is one word,
/// and so is "Mr.". The period at the end of a sentence isn't part of the last one.
bool IsInReadWord(const CDocHandle& at);
/// The same for the character before the position.
bool FollowsReadWord(const CDocHandle& at);
/// The word that begins at the position, as a reader sees it.
std::u16string GetReadWordAt(CDocHandle at);

/// Moves to the start of the next word; backwards to that of this word or the previous one. A
/// conflict, untranslated steno and a field count as one word each.
void MoveWord(CDocHandle& at, bool forward);

/// The word that begins at the position; empty when none does.
std::u16string GetWordAt(const CDocHandle& at);
/// The word that ends at the position or before it.
std::u16string GetWordBefore(const CDocHandle& at);

}  // namespace quorvex
