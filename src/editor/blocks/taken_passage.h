#pragma once

#include "editor/edit_session.h"

namespace quorvex {

/// To be called before a passage is pasted. While it was cut out, somebody else who still had it
/// may have put it elsewhere. It stands where it was put last, so it leaves there. If he has
/// changed a word in it since, it stays, and only the rest is pasted. False if there is none.
bool TakeFromOthers(EditSession& edit, CEngDoc& passage);

}  // namespace quorvex
