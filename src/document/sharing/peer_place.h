#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

#include "document/editing/change_scope.h"
#include "document/model/doc_handle.h"

namespace quorvex {

/// The place of a change in a peer's copy.
struct PeerPlace {
  std::u16string user;  ///< the peer, at whose cursor the text is looked for next
  int paragraph = 0;
  /// Hash of the paragraph in the peer's copy before the change; for a change of units, hash of the
  /// units after it. 0 stands for live text: it isn't compared, and belongs at the end whatever
  /// paragraph is named.
  std::uint32_t hash = 0;
  int index = 0;
  /// The paragraph that followed in the peer's copy. 0 when there was none, and for changes of
  /// units and joins.
  int next = 0;
  bool is_typed_live = false;  ///< a guest has typed there at the live end
  bool is_undone = false;      ///< he has taken back an edit
  /// The paragraph's properties in his copy, if he has done that, or has said whose words he splits
  /// off.
  std::u16string look = {};
  bool begins_speech = false;  ///< the paragraph that he splits off is somebody's who speaks
  bool was_live_end = false;   ///< live text went on behind what he takes back
};

/// What has become of a peer's change.
struct PeerResult {
  bool in_step = false;  ///< whether both copies had the same text before
  bool is_done = false;  ///< whether this copy says now what the peer wants
  /// Whether this also holds for the change before it, which wasn't made here by itself.
  bool goes_on = false;
};

/// During the life of this object, changes count as a peer's. The views are told once, at its end.
struct PeerChange {
  explicit PeerChange(CEngDoc& document) : batch(document), scope(document, ChangeOrigin::kPeer) {}

  ChangeBatch batch;
  ChangeScope scope;
};

/// The place as it's named, if this copy has the paragraph.
std::optional<CDocHandle> FindPlace(CEngDoc& document, const PeerPlace& place, int least = 0);
/// The place for live text, which belongs in the last paragraph, even if that is another one in
/// this copy.
CDocHandle FindLivePlace(CEngDoc& document, const std::optional<CDocHandle>& named);
/// Whether a paragraph is another one, or follows it as if that had been split.
bool Follows(const CParagraph* paragraph, const CParagraph* other);
/// Whether the peers still lack a change of the paragraph's text.
bool IsPending(const CParagraph& paragraph);
/// Whether the paragraph is like the peer's.
bool IsInStep(const std::optional<CDocHandle>& at, const PeerPlace& place);
bool StandsHere(const CDocHandle& at, std::u16string_view text);
/// Whether a paragraph has these letters somewhere. The codes between them may be others than the
/// peer's.
bool HoldsLetters(const CParagraph& paragraph, std::u16string_view text);

/// To be called when a peer writes at the end of this copy as it stands. What the reporter has
/// written before that stands before it, also words that still wait: they are written now. Returns
/// the end behind them.
CDocHandle FindEndBehindWaitingWords(CEngDoc& document);
/// Whether a change would make a paragraph so long that it slows the host's writing down. Her live
/// text goes into paragraphs to which others may add, and every stroke reads the whole paragraph.
/// `replaced` comes from the peer and may be more than there is.
bool WouldHoldUpTheHost(const CDocHandle& at, std::ptrdiff_t replaced, std::ptrdiff_t added);

}  // namespace quorvex
