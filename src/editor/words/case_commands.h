#pragma once

#include "document/editing/letter_case.h"
#include "editor/edit_session.h"

namespace quorvex {

/// Changes the case of the block; without one that of the letter at the cursor, which then goes to
/// the next word.
void ChangeCase(EditSession& edit, CaseChange change);
/// Changes a block within a paragraph from small letters to a title to capitals and back. It stays
/// marked.
void ToggleCase(EditSession& edit);

}  // namespace quorvex
