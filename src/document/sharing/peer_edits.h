#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "document/model/doc_handle.h"

namespace quorvex {

// What the others of a shared session have done to their copies, done to this one. Nothing that
// they say is trusted. False means that the copies differ and have to be compared.

/// Makes changes that a peer has made in one step: all of them, or none when `apply` returns false.
/// Strokes of a running translation can only move to another paragraph, as when a join is undone.
bool ApplyWhole(CEngDoc& document, bool moves_strokes, const std::function<bool()>& apply);

/// Where a peer has made a change.
struct PeerPlace {
  std::u16string user;  ///< whose cursor is the second place to look for the text
  int paragraph = 0;
  /// Of the paragraph as the peer had it; of its units afterwards, for a change of those. 0 is not
  /// compared: that is live text, which belongs at the end whatever paragraph it names.
  std::uint32_t hash = 0;
  int index = 0;
};

/// The occurrence that is nearest to the position in its paragraph, the earlier one of two; -1
/// without one.
int FindTextNear(const CDocHandle& at, std::u16string_view text);
/// Near the first position, else near the other, if that is in another paragraph.
std::optional<CDocHandle> LocateText(const CDocHandle* at, const CDocHandle* other,
                                     std::u16string_view text);

/// Replaces text. Never false in the last paragraph, which runs ahead of its peers all the time.
bool ApplyTextChange(CEngDoc& document, const PeerPlace& place, std::u16string_view old_text,
                     std::u16string_view new_text);
/// Changes a paragraph's attributes. `text` is what the paragraph begins with.
bool ApplyParagraphHeader(CEngDoc& document, const PeerPlace& place, std::u16string_view properties,
                          std::u16string_view text);

// Strokes change only when they come out as the peer has them.

bool ApplyAddSteno(CEngDoc& document, const PeerPlace& place, std::string_view units);
/// Replaces a unit. The place's index counts from the end; 1 is the last.
bool ApplyChangeSteno(CEngDoc& document, const PeerPlace& place, std::string_view unit);
/// Removes the units from the place's index on.
bool ApplyDeleteSteno(CEngDoc& document, const PeerPlace& place);

/// Replaces the whole paragraph by what the host has.
void ApplyAssign(CEngDoc& document, int paragraph, std::u16string_view properties,
                 std::string_view units, std::u16string_view text);

struct PeerSplit {
  bool in_step = false;
  int new_paragraph = 0;  ///< its id here; 0 when nothing was split
};
/// `text` is what follows the cut. The host gives the new paragraph an id of its own, and knows it
/// by the peer's as well.
PeerSplit ApplySplit(CEngDoc& document, const PeerPlace& place, int peer_id,
                     std::u16string_view text, bool back_over_codes);
/// Appends the paragraph, which begins with `text`, to the one before it.
bool ApplyJoin(CEngDoc& document, const PeerPlace& place, std::u16string_view text);

}  // namespace quorvex
