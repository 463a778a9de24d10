#pragma once

#include "document/model/doc_handle.h"

namespace quorvex {

/// Deletes everything up to a later position and joins the paragraphs in between. When more than
/// two paragraphs are involved, the strokes of all but the last two are deleted with their text,
/// unless `keep_strokes` is set.
///
/// The other strokes stay, and the caller has to write codes for them (InsertStrokeCountCode). The
/// function returns how many they are, counted from the end of the translation before `start` to
/// the end of the one in which `end` stands; 0 when nothing was deleted.
int DeleteRange(CDocHandle& start, CDocHandle& end, bool keep_strokes = false);

}  // namespace quorvex
