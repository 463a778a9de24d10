#pragma once

#include "document/search/search_scan.h"
#include "editor/edit_session.h"

namespace quorvex {

/// Goes to the next text of these kinds (ScanFlags). On a blank it has that filled in, on an
/// untranslate it opens Global if the user wants so.
void ScanTo(EditSession& edit, int flags);
/// What the last scan of the session looked for.
int GetLastScan(EditSession& edit);
/// For commands that have settled what a scan found: with multi-scan, on to the next.
void ContinueMultiScan(EditSession& edit);
void ToggleMultiScan(EditSession& edit);

/// Has the blank at the cursor filled in, and no other.
void OfferBlank(EditSession& edit);
/// For Fill in blanks: whether it runs because of that. True only once.
bool TakeOfferedBlank(EditSession& edit);

}  // namespace quorvex
