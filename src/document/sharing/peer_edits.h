#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <string_view>

#include "document/model/doc_handle.h"
#include "document/sharing/text_change.h"

namespace quorvex {

// Apply the changes of other members of a shared session to this copy. Nothing that they send is
// trusted. When a function returns false, the copies differ and have to be compared.

/// Makes the changes that a peer has made in one step: all of them, or none if `apply` returns
/// false. With `moves_strokes`, strokes of a running translation may move to another paragraph, as
/// when a join is undone, but none may be added or lost.
bool ApplyWhole(CEngDoc& document, bool moves_strokes, const std::function<bool()>& apply);

/// The place of a change in a peer's copy.
struct PeerPlace {
  std::u16string user;  ///< the peer, at whose cursor the text is looked for next
  int paragraph = 0;
  /// Hash of the paragraph in the peer's copy before the change; for a change of units, hash of the
  /// units after it. 0 stands for live text: it isn't compared, and belongs at the end whatever
  /// paragraph is named.
  std::uint32_t hash = 0;
  int index = 0;
  /// For a split or a change of text: the paragraph that followed in the peer's copy. 0 when there
  /// was none.
  int next = 0;
};

/// The index in the position's paragraph where this text stands nearest to the position; of two
/// that are equally near, the first. -1 if the paragraph doesn't have it.
int FindTextNear(const CDocHandle& at, std::u16string_view text);
/// Looks for a text near the position `at`, and then near `other` if that is in another paragraph.
std::optional<CDocHandle> LocateText(const CDocHandle* at, const CDocHandle* other,
                                     std::u16string_view text);

/// What has become of a peer's change.
struct PeerResult {
  bool in_step = false;   ///< whether both copies had the same text before
  bool is_done = false;   ///< whether this copy says now what the peer wants
  bool was_done = false;  ///< whether it did so before
  /// Whether this also holds for the change before it, which wasn't made here by itself.
  bool goes_on = false;
};

/// Replaces text. In the last paragraph a difference from the peer's copy isn't reported, since
/// live text makes them differ all the time.
PeerResult ApplyTextChange(CEngDoc& document, const PeerPlace& place, const TextChange& change);
/// A paragraph's attributes, as property strings.
struct PropertyChange {
  std::u16string_view before;  ///< as the peer's copy had them; empty when that isn't known
  std::u16string_view now;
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

struct PeerSplit {
  bool in_step = false;
  int new_paragraph = 0;  ///< id of the new paragraph in this copy; 0 if nothing was split
};
/// Splits a paragraph in front of the change's old text, unless it has been split there already.
/// Where somebody else has added a paragraph meanwhile, none is added. The host gives the new
/// paragraph an id of its own, but also finds it by the peer's.
PeerSplit ApplySplit(CEngDoc& document, const PeerPlace& place, int peer_id, const TextChange& cut,
                     bool back_over_codes);
/// Appends a paragraph to the one before it. `text` is the beginning of its text in the peer's
/// copy.
bool ApplyJoin(CEngDoc& document, const PeerPlace& place, std::u16string_view text);

}  // namespace quorvex
