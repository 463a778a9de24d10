#pragma once

#include <utility>

#include "editor/blocks/text_block.h"

namespace quorvex {

/// Deletes the text of a block and returns the place where it was.
CDocHandle EraseTextOf(const TextBlock& block);

/// Whoever says the next words behind a place. He may go on there in a paragraph without a label,
/// and needs one when the paragraph above that has it is deleted.
class NextSpeaker {
 public:
  /// To be made before the text changes there.
  explicit NextSpeaker(const CDocHandle& at);
  /// Gives him his label there if he has lost it.
  void Name();

 private:
  CDocHandle words_;
  std::pair<int, int> speaker_;  ///< format and label
};

}  // namespace quorvex
