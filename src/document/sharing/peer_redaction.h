#pragma once

#include <optional>

#include "document/sharing/peer_place.h"
#include "document/sharing/text_change.h"

namespace quorvex {

/// Whether a change redacts words and does nothing else.
bool OnlyRedacts(const TextChange& change);
/// Redacts here what a peer has only redacted, though others have changed the text since. Empty
/// when he has done something else.
std::optional<PeerResult> RedactLikePeer(CEngDoc& document, const PeerPlace& place,
                                         const TextChange& change);

}  // namespace quorvex
