#pragma once

#include <string>

#include "editor/edit_session.h"

namespace quorvex {

bool IsCursorOnWord(const EditSession& edit);

/// The word at the cursor changes places with the next one of its paragraph.
void FlipWords(EditSession& edit);
/// Contracts or expands the word at the cursor, or gives it its next possessive form. Asks where
/// there is a choice.
void FlipApostrophe(EditSession& edit);
/// Joins a suffix ("^ing") or prefix ("re^") to the word at the cursor, with the right spelling.
void AttachAffix(EditSession& edit, std::string affix);

}  // namespace quorvex
