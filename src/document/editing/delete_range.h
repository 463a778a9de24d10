#pragma once

#include "document/model/doc_handle.h"

namespace quorvex {

/// Deletes the text up to a later position and joins the paragraphs in between. All strokes stay,
/// so that notes which are added later bring no deleted word back.
///
/// The caller has to write codes for them (InsertStrokeCountCode). The function returns how many
/// they are, counted from the end of the translation before `start` to the end of the one in which
/// `end` stands; 0 when nothing was deleted.
///
/// Index items stay with text of which something is left.
int DeleteRange(CDocHandle& start, CDocHandle& end);

}  // namespace quorvex
