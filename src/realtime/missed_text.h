#pragma once

#include <set>
#include <vector>

#include "document/model/doc_handle.h"

namespace quorvex {

/// What was written while a single output was off. The places follow the text, so a word that was
/// missed stays missed wherever it is moved, and all others belong to the output's receiver.
class MissedText {
 public:
  /// From here on all text is missed.
  void Begin(const CDocHandle& at);
  void End(const CDocHandle& at);
  /// Whether a character was missed. A mark belongs to the text that it ends.
  bool Holds(const CDocHandle& at) const;
  /// Whether the receiver lacks what stands in front of a paragraph.
  bool HoldsStart(int paragraph) const { return starts_.contains(paragraph); }
  void NoteStart(int paragraph, bool is_missed) {
    is_missed ? void(starts_.insert(paragraph)) : void(starts_.erase(paragraph));
  }

  /// The paragraphs with words that were missed, by id.
  const std::set<int>& paragraphs() const { return paragraphs_; }
  void Note(int paragraph) { paragraphs_.insert(paragraph); }
  /// The same for paragraphs of which nobody knows any more which words these are.
  void NoteUnclear(const std::set<int>& paragraphs);
  bool IsUnclear(int paragraph) const { return unclear_.contains(paragraph); }
  /// To be called when the receiver has got all of a paragraph.
  void Forget(CEngDoc& document, CParagraph& paragraph);

 private:
  struct Range {
    StayingPosition from;
    StayingPosition to;
    bool is_open;  ///< it has no end yet

    bool Holds(const CDocHandle& at) const;
  };

  std::vector<Range> ranges_;
  std::set<int> paragraphs_;
  std::set<int> unclear_;
  std::set<int> starts_;
};

}  // namespace quorvex
