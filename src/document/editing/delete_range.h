#pragma once

#include "document/model/doc_handle.h"

namespace quorvex {

/// Deletes everything up to a later position and joins the paragraphs in between. From more than
/// two paragraphs, the strokes of all but the last two go with their text unless they are to be
/// kept.
///
/// The strokes behind the text deleted last stay, and the caller writes codes for them
/// (InsertStrokeCountCode): the function returns how many there are. They reach from the end of the
/// translation before `start` to the end of the one that `end` stands in. 0 when nothing was
/// deleted.
int DeleteRange(CDocHandle& start, CDocHandle& end, bool keep_strokes = false);

}  // namespace quorvex
