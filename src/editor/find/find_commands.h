#pragma once

#include "editor/edit_session.h"
#include "editor/find/find_request.h"

namespace quorvex {

/// Goes to the next match or, with a replacement, asks about each match from there on. At the end
/// of the transcript it offers to go on from the other end, up to where it began. False when there
/// are no more matches; then the user has been told, and the cursor is where it was.
bool Search(EditSession& edit, const FindRequest& request);

/// Repeat the session's last search in this direction.
void LocateNext(EditSession& edit);
void LocatePrevious(EditSession& edit);

}  // namespace quorvex
