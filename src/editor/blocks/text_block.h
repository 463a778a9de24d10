#pragma once

#include <optional>
#include <string>

#include "document/model/doc_handle.h"

namespace quorvex {

/// The marked part of a transcript: from a fixed end to one that moves, whichever comes first. Both
/// stay on their characters while the text changes; what is written behind the last one isn't
/// marked.
class TextBlock {
 public:
  bool Exists() const { return anchor_.has_value(); }
  /// Begins a block at the position, with nothing marked yet.
  void Start(const CDocHandle& at);
  /// Moves the moving end there. Without a block nothing happens.
  void ExtendTo(const CDocHandle& at);
  void Set(const CDocHandle& anchor, const CDocHandle& moving_end);
  void Clear();

  /// What is marked reaches from the start up to, not including, the end. Only for a block that
  /// exists.
  const CDocHandle& start() const { return IsBackward() ? moving_end() : anchor(); }
  const CDocHandle& end() const { return IsBackward() ? anchor() : moving_end(); }
  const CDocHandle& anchor() const { return LeaveNewText(), *anchor_; }
  const CDocHandle& moving_end() const { return LeaveNewText(), *moving_end_; }

  bool IsEmpty() const { return !Exists() || !start().IsBefore(end()); }
  bool IsInOneParagraph() const {
    return Exists() && anchor().paragraph() == moving_end().paragraph();
  }

  // The cursor keys stop behind a label, not on it. Whole lines that were marked with them mean
  // whole paragraphs, for deleting and for copying alike.

  /// Whether the first paragraph belongs to the block with its label.
  bool TakesFirstLabel() const;
  /// Whether nothing of the paragraph that the end stands in belongs to the block, not even its
  /// break.
  bool EndsBeforeParagraph() const;

 private:
  bool IsBackward() const { return moving_end_->IsBefore(*anchor_); }
  CDocHandle& later_end() const { return IsBackward() ? *anchor_ : *moving_end_; }
  void RememberLast() const;
  void LeaveNewText() const;

  // The later end is kept behind the last marked character. A StayingPosition would lose the last
  // word when the translator writes it anew, and that is still marked.
  mutable std::optional<CDocHandle> anchor_;
  mutable std::optional<CDocHandle> moving_end_;
  mutable std::optional<CDocHandle> last_;  ///< that character, when it ends its paragraph
};

/// What is marked, without codes; empty when it spans paragraphs.
std::u16string GetBlockText(const TextBlock& block);
/// The same as others may read it.
std::u16string GetShownBlockText(const TextBlock& block);

}  // namespace quorvex
