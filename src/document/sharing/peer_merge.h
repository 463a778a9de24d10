#pragma once

#include <optional>
#include <utility>

#include "document/sharing/peer_place.h"
#include "document/sharing/text_change.h"

namespace quorvex {

/// A paragraph's place, and what to replace there. Nothing, when it's as it should be.
using ChangedPlace = std::pair<CDocHandle, TextReplacement>;

/// Where to make a peer's change in a copy that others have changed, too. It goes where its letters
/// are now. What both have done alike is done once, and different words that both have added stay
/// side by side. Empty when the two contradict each other, or seem to be two forms of one thing.
/// While live text is still being written at the end, words there are new ones, even if they read
/// like what the peer has added.
std::optional<ChangedPlace> MergePeerChange(CEngDoc& document, const PeerPlace& place,
                                            const TextChange& change);

}  // namespace quorvex
