#pragma once

#include <optional>
#include <string>

#include "dictionary/dix_entry.h"
#include "editor/edit_session.h"
#include "translation/globals/translations.h"

// Marked text and the strokes behind it, read as a dictionary entry.

namespace quorvex {

/// All strokes and all text of a stretch. Paragraphs begin with "{pgh}", lockspaces stay.
DixEntry ReadAsEntry(const Stretch& stretch);

/// Of the block, or of the translation at the cursor; without blanks at its ends, and with "{~}"
/// for lockspaces. Empty for more strokes than anybody would define.
DixEntry GetBlockAsDictEntry(const EditSession& edit);

/// Words from a place, without a capital that they only have for beginning a sentence there: it
/// doesn't go to other places.
std::string WithoutSentenceCapital(std::string text, const CDocHandle& start);
/// So the text of GetBlockAsDictEntry.
std::string ReadMarkedWords(const EditSession& edit);

/// The translation at the cursor; none where no stroke has written the text.
std::optional<Stretch> GetTranslationAtCursor(const EditSession& edit);

enum class MarkedFor { kStenoGlobal, kTextGlobal };
/// Marks the translation at the cursor, or widens the block to whole ones. Nothing when no global
/// can be made here, which the user has been told.
std::optional<MarkedFor> MarkForGlobal(EditSession& edit);

enum class BlockEdge { kStart, kEnd };
/// By one translation. One always stays marked.
void MoveBlockEdge(EditSession& edit, BlockEdge edge, bool later);

/// The translation at the cursor becomes an untranslate for each of its strokes.
void ReverseTranslate(EditSession& edit);

}  // namespace quorvex
