#pragma once

#include "document/search/search_scan.h"
#include "editor/edit_session.h"

namespace quorvex {

/// Goes to the next text of these kinds (ScanFlags). If it is a blank, the user can fill it in; if
/// it is an untranslate, the Global window opens if he wants that.
void ScanTo(EditSession& edit, int flags);
/// The flags of the session's last scan.
int GetLastScan(EditSession& edit);
/// To be called when the user has dealt with what a scan has found. If multi-scan is on, it goes on
/// to the next place.
void ContinueMultiScan(EditSession& edit);
void ToggleMultiScan(EditSession& edit);

/// Lets the user fill in the blank at the cursor, and only that one.
void OfferBlank(EditSession& edit);
/// For the command Fill in blanks: whether OfferBlank has started it. True only once for each
/// offer.
bool TakeOfferedBlank(EditSession& edit);

}  // namespace quorvex
