#pragma once

#include <set>
#include <string_view>

#include "document/sharing/peer_place.h"
#include "document/sharing/text_change.h"

namespace quorvex {

struct PeerSplit {
  bool in_step = false;
  int new_paragraph = 0;  ///< id of the new paragraph in this copy; 0 if nothing was split
};
/// Splits a paragraph in front of the change's old text, unless it has been split there already.
/// Where somebody else has added a paragraph meanwhile, none is added. The host gives the new
/// paragraph an id of its own, but also finds it by the peer's.
PeerSplit ApplySplit(CEngDoc& document, const PeerPlace& place, int peer_id, const TextChange& cut,
                     bool back_over_codes);
/// Parts what somebody has begun to say in a paragraph that a peer had emptied from what he brings
/// back there.
void PartFromNewSpeech(const CDocHandle& at, const PeerPlace& place, const TextChange& change);
/// Appends a paragraph to the one before it. `text` is the beginning of its text in the peer's
/// copy. What somebody else has said there since stays a paragraph of its own.
PeerResult ApplyJoin(CEngDoc& document, const PeerPlace& place, std::u16string_view text);
/// Takes away as many of these paragraphs as a peer has deleted with all their text, where others
/// had moved that before.
void RemoveEmptied(CEngDoc& document, const std::set<int>& paragraphs, int count);

}  // namespace quorvex
