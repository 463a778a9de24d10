#pragma once

#include "editor/edit_session.h"
#include "editor/find/find_request.h"

namespace quorvex {

/// Goes to the next match, or replaces from there on and asks about each. At the end of the
/// transcript it offers to go on from its other end, up to where it began. False when it ran out of
/// matches, which the user has been told; the cursor is where it was then.
bool Search(EditSession& edit, const FindRequest& request);

/// The last request of the session once more.
void LocateNext(EditSession& edit);
void LocatePrevious(EditSession& edit);

}  // namespace quorvex
