#pragma once

#include <functional>
#include <optional>
#include <string_view>

#include "document/editing/undo.h"
#include "document/sharing/letter_ids.h"
#include "document/sharing/peer_place.h"

namespace quorvex {

// Apply the changes of other members of a shared session to this copy: here whole steps, attributes
// and strokes, beside it those of text (`peer_text.h`) and cuts (`peer_cuts.h`). Nothing that they
// send is trusted. When a function returns false, the copies differ and have to be compared.

/// Makes the changes that a peer has made in one step: all of them, or none if `apply` returns
/// false. Returns the step if it was made: the host can still take it back. With `moves_strokes`,
/// strokes of a running translation may move to another paragraph, as when a join is undone, but
/// none may be added or lost.
std::optional<CUndo> ApplyWhole(CEngDoc& document, bool moves_strokes,
                                const std::function<bool()>& apply);

/// The attributes that a peer sends. Numbers that no paragraph can have are corrected, since they
/// could keep the layout from ever finishing.
ParagraphAttributes ReadAttributes(const CParagraph& paragraph, std::u16string_view properties);
/// A paragraph's attributes, as property strings.
struct PropertyChange {
  std::u16string_view before;  ///< as the peer's copy had them; empty when that isn't known
  std::u16string_view now;
  bool is_new = false;  ///< the paragraph was split off in the same step
  LetterId label = 0;  ///< one that stood behind the label where a peer has copied only that
};
/// Changes a paragraph's attributes. The host keeps the speaker that she has given it at the same
/// time. `text` is the beginning of its text in the peer's copy.
PeerResult ApplyParagraphHeader(CEngDoc& document, const PeerPlace& place,
                                const PropertyChange& change, std::u16string_view text);

// Adds strokes to a paragraph, but only if it then has the same ones as in the peer's copy.

bool ApplyAddSteno(CEngDoc& document, const PeerPlace& place, std::string_view units);
/// Replaces a stroke unit. `place.index` counts from the end; 1 is the last one.
bool ApplyChangeSteno(CEngDoc& document, const PeerPlace& place, std::string_view unit);
/// Removes the units from the place's index on.
bool ApplyDeleteSteno(CEngDoc& document, const PeerPlace& place);

/// Replaces a whole paragraph by the host's.
void ApplyAssign(CEngDoc& document, int paragraph, std::u16string_view properties,
                 std::string_view units, std::u16string_view text);

}  // namespace quorvex
