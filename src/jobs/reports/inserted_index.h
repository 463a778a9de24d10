#pragma once

#include "document/model/index_comments.h"
#include "editor/edit_session.h"

namespace quorvex {

/// The last paragraph of the index that begins with this one; none when no index begins here.
CParagraph* FindEndOfIndex(CParagraph& paragraph);

/// Remembers with which lines an index begins and ends. To be called with a draft that holds its
/// first comment and its lines.
void KeepEdgesOfIndex(CEngDoc& document, const CEngDoc& draft);

/// If the transcript has an index, asks whether it is to go, and removes it as one step. What
/// somebody has written between its comments since, such as a title page, stays.
void OfferToRemoveIndex(EditSession& edit);

}  // namespace quorvex
