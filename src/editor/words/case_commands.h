#pragma once

#include "document/editing/letter_case.h"
#include "editor/edit_session.h"

namespace quorvex {

/// Changes the case of the block; without one that of the letter at the cursor, which then goes to
/// the next word.
void ChangeCase(EditSession& edit, CaseChange change);
/// A block within a paragraph stays marked and goes round: small letters, title, capitals.
void ToggleCase(EditSession& edit);

}  // namespace quorvex
