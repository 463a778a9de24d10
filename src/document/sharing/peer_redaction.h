#pragma once

#include <optional>

#include "document/sharing/peer_place.h"
#include "document/sharing/text_change.h"

namespace quorvex {

/// Redacts here what a peer has only redacted, though others have changed the text since. `named`
/// is the paragraph as he knows it, if it's still there. Empty when he has done something else.
std::optional<PeerResult> RedactLikePeer(CEngDoc& document, const std::optional<CDocHandle>& named,
                                         const PeerPlace& place, const TextChange& change);

}  // namespace quorvex
