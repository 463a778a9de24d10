#pragma once

#include "document/sharing/peer_merge.h"
#include "document/sharing/peer_place.h"
#include "document/sharing/text_change.h"

namespace quorvex {

/// Replaces text. In the last paragraph a difference from the peer's copy isn't reported, since
/// live text makes them differ all the time.
PeerResult ApplyTextChange(CEngDoc& document, const PeerPlace& place, TextChange change);

/// Replaces text in the position's paragraph. Positions stay with their words, and whoever is about
/// to write in front of the old text stays in front of the new.
void ReplaceText(const CDocHandle& at, const TextReplacement& change);
/// The same at a place where the codes may be others than the author's.
void ReplaceText(const ChangedPlace& change);
/// The same for an edit that is undone. Whatever has been written behind the text meanwhile ends
/// it now, on air or off.
void BringBackText(const ChangedPlace& change);

}  // namespace quorvex
