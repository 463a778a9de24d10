#pragma once

#include <optional>
#include <string>

#include "dictionary/dix_entry.h"
#include "editor/edit_session.h"
#include "translation/globals/translations.h"

// Reads text and its strokes as a dictionary entry.

namespace quorvex {

/// An entry with all strokes and all text of a stretch. "{pgh}" stands for the beginning of a
/// paragraph; lockspaces stay.
DixEntry ReadAsEntry(const Stretch& stretch);

/// An entry from the block or from the translation at the cursor, without blanks at its ends and
/// with "{~}" for lockspaces. Empty when it has more strokes than an entry can reasonably have.
DixEntry GetBlockAsDictEntry(const EditSession& edit);

/// The words without a capital that they only have because they begin a sentence at `start`. In
/// other places they would have none.
std::string WithoutSentenceCapital(std::string text, const CDocHandle& start);
/// The text of GetBlockAsDictEntry without such a capital.
std::string ReadMarkedWords(const EditSession& edit);

/// The translation at the cursor; nothing when the text there wasn't written by strokes.
std::optional<Stretch> GetTranslationAtCursor(const EditSession& edit);

enum class MarkedFor { kStenoGlobal, kTextGlobal };
/// Marks the translation at the cursor, or widens the block to whole ones. Nothing when no global
/// can be made here, which the user has been told.
std::optional<MarkedFor> MarkForGlobal(EditSession& edit);

enum class BlockEdge { kStart, kEnd };
/// Moves an end of the block by one translation. At least one stays marked.
void MoveBlockEdge(EditSession& edit, BlockEdge edge, bool later);

/// Replaces the translation at the cursor by untranslated steno, with an untranslate for each
/// stroke.
void ReverseTranslate(EditSession& edit);

}  // namespace quorvex
