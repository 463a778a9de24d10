#pragma once

#include <optional>
#include <string>

#include "document/model/doc_handle.h"

namespace quorvex {

/// The marked part of a transcript: from a fixed end to one that moves, whichever comes first. Both
/// stay on their characters while the text changes.
class TextBlock {
 public:
  bool Exists() const { return anchor_.has_value(); }
  /// Nothing is marked yet at the position.
  void Start(const CDocHandle& at);
  /// The moving end goes there. Without a block nothing happens.
  void ExtendTo(const CDocHandle& at);
  void Set(const CDocHandle& anchor, const CDocHandle& moving_end);
  void Clear();

  /// What is marked reaches from the start up to, not including, the end. Only for a block that
  /// exists.
  const CDocHandle& start() const { return IsBackward() ? *moving_end_ : *anchor_; }
  const CDocHandle& end() const { return IsBackward() ? *anchor_ : *moving_end_; }
  const CDocHandle& anchor() const { return *anchor_; }
  const CDocHandle& moving_end() const { return *moving_end_; }

  bool IsEmpty() const { return !Exists() || !start().IsBefore(end()); }
  bool IsInOneParagraph() const {
    return Exists() && anchor_->paragraph() == moving_end_->paragraph();
  }

  // The cursor keys stop behind a label, not on it. Whole lines that were marked with them mean
  // whole paragraphs, for deleting and for copying alike.

  /// The first paragraph belongs to the block with its label.
  bool TakesFirstLabel() const;
  /// Nothing of the paragraph that the end stands in belongs to the block, not even its break.
  bool EndsBeforeParagraph() const;

 private:
  bool IsBackward() const { return moving_end_->IsBefore(*anchor_); }

  std::optional<CDocHandle> anchor_;
  std::optional<CDocHandle> moving_end_;
};

/// What is marked, without codes; empty when it spans paragraphs.
std::u16string GetBlockText(const TextBlock& block);

}  // namespace quorvex
