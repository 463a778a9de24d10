#pragma once

#include <cstdint>
#include <optional>
#include <string>

#include "document/model/doc_handle.h"
#include "document/sharing/letter_ids.h"

namespace quorvex {

/// The marked part of a transcript. It reaches from a fixed end to a moving one, whichever comes
/// first. Both stay on their characters when the text changes; text that is written behind the last
/// marked character isn't marked.
class TextBlock {
 public:
  bool Exists() const { return anchor_.has_value(); }
  /// Begins an empty block at the position.
  void Start(const CDocHandle& at);
  /// Moves the moving end to the position. Does nothing without a block.
  void ExtendTo(const CDocHandle& at);
  void Set(const CDocHandle& anchor, const CDocHandle& moving_end);
  void Clear();

  /// The block's text begins at start() and ends before end(). Only for a block that exists.
  const CDocHandle& start() const { return IsBackward() ? moving_end() : anchor(); }
  const CDocHandle& end() const { return IsBackward() ? anchor() : moving_end(); }
  const CDocHandle& anchor() const { return LeaveNewText(), *anchor_; }
  const CDocHandle& moving_end() const { return LeaveNewText(), *moving_end_; }

  bool IsEmpty() const { return !Exists() || !start().IsBefore(end()); }
  /// Whether text was marked that is gone by now, since a delete stroke has taken it back.
  bool HasLostText() const;
  /// Whether the document has got its revision since the block was marked.
  bool IsOlderThan(std::uint64_t revision) const { return revision_ < revision; }
  bool IsInOneParagraph() const {
    return Exists() && anchor().paragraph() == moving_end().paragraph();
  }

  // These two tell which paragraphs belong to the block as a whole, for deleting and for copying.
  // The cursor keys stop behind a label and not on it, so whole lines that were marked with them
  // count as whole paragraphs.

  /// Whether the label of the first paragraph belongs to the block.
  bool TakesFirstLabel() const;
  /// Whether nothing of the last paragraph belongs to the block, not even its beginning.
  bool EndsBeforeParagraph() const;

  // Index items that aren't marked themselves go with their text, but only with all of it. So does
  // a header or footer in front of the block, if the text behind that has one of its own.

  /// To be called before the block goes elsewhere. A matter that is marked to its last letter then
  /// counts as marked to the next line, so that its header goes, too. With `takes_last_header`, so
  /// does that of the day's last one.
  void TakeMatter(bool takes_last_header);
  bool IsLastMatter() const { return is_last_matter_; }

  /// Whether index items in front of the first paragraph belong to the block.
  bool TakesFirstMarks() const;
  /// The first of all that belongs to the block in front of its first paragraph; else that one.
  CParagraph& FindFirstTaken() const;
  /// Whether this one doesn't belong to the block, though it stands in it: it marks the text behind
  /// that, or is a header or footer of its pages.
  bool LeavesMark(const CParagraph& paragraph) const;

 private:
  bool IsBackward() const { return moving_end_->IsBefore(*anchor_); }
  CDocHandle& later_end() const { return IsBackward() ? *anchor_ : *moving_end_; }
  void RememberLast() const;
  void LeaveNewText() const;
  void LeaveOthersText() const;

  // The ends of the block. New text may push the later one along, so LeaveNewText puts it back
  // behind the last marked character.
  mutable std::optional<CDocHandle> anchor_;
  mutable std::optional<CDocHandle> moving_end_;
  /// The last marked character, if it ends its paragraph.
  mutable std::optional<StayingPosition> last_;
  /// The same if it doesn't, where others may write behind it; else 0.
  mutable LetterId last_letter_ = 0;
  mutable std::uint64_t seen_revision_ = 0;
  bool has_marked_ = false;
  bool is_last_matter_ = false;  ///< and takes its header, though nothing follows
  std::uint64_t revision_ = 0;
};

/// The first of the index items, headers and footers that stand in front of a paragraph and hold
/// for it; the paragraph itself if there are none.
CParagraph& FindFirstAbove(const CDocHandle& at);

/// The text of the block without codes; empty when it spans paragraphs.
std::u16string GetBlockText(const TextBlock& block);
/// As GetBlockText, with redacted text hidden.
std::u16string GetShownBlockText(const TextBlock& block);

}  // namespace quorvex
