#pragma once

#include "document/model/index_comments.h"
#include "editor/edit_session.h"

namespace quorvex {

/// The last paragraph of the index that begins with this one; none when no index begins here.
CParagraph* FindEndOfIndex(CParagraph& paragraph);

/// If the transcript has an index, asks whether it is to go, and removes it as one step.
void OfferToRemoveIndex(EditSession& edit);

}  // namespace quorvex
