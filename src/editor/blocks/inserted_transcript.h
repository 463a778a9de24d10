#pragma once

#include <functional>

#include "document/editing/insert_document.h"
#include "editor/edit_session.h"

namespace quorvex {

/// Inserts something at the cursor as one step. `insert` returns whether it went into the cursor's
/// paragraph as typed text. A word that the reporter has written in front of it meanwhile stays
/// apart from it.
void InsertAtCursor(EditSession& edit, const std::function<bool()>& insert);

/// Inserts a transcript as one step. `insert` puts it at the cursor and returns the result of
/// InsertParagraphs. If it begins with a header, it stands in front of that of the cursor's
/// paragraph. Whoever goes on behind it without a label gets one if he needs it. The cursor moves
/// behind what was inserted, where typing goes on.
void InsertTranscript(EditSession& edit, const CEngDoc* source,
                      const std::function<bool(CDocHandle&, InsertOptions&)>& insert);

}  // namespace quorvex
