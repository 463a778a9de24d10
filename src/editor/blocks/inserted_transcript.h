#pragma once

#include <functional>

#include "document/editing/insert_document.h"
#include "editor/edit_session.h"

namespace quorvex {

/// Inserts a transcript as one step. `insert` puts it at the cursor and returns the result of
/// InsertParagraphs. If whole paragraphs were inserted, the cursor moves in front of them.
void InsertTranscript(EditSession& edit,
                      const std::function<bool(CDocHandle&, const InsertOptions&)>& insert);

}  // namespace quorvex
