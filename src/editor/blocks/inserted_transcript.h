#pragma once

#include <functional>

#include "document/editing/insert_document.h"
#include "editor/edit_session.h"

namespace quorvex {

/// Runs `insert`, which puts a transcript at the cursor and returns what InsertParagraphs does, as
/// one step. When whole paragraphs came in, the cursor goes in front of them.
void InsertTranscript(EditSession& edit,
                      const std::function<bool(CDocHandle&, const InsertOptions&)>& insert);

}  // namespace quorvex
