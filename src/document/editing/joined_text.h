#pragma once

#include <vector>

#include "document/model/paragraph_content.h"
#include "document/sharing/letter_ids.h"

namespace quorvex {

/// What one paragraph would be if others had been appended to it.
struct JoinedText {
  struct Part {
    ParagraphContent content;
    LetterIds letters;
  };
  explicit JoinedText(const std::vector<Part>& parts);
  /// The paragraphs into which the text would be cut if each letter stood where it does in others.
  /// What these don't have stays with the letters before it.
  std::vector<Part> CutLike(const std::vector<Part>& others) const;

  ParagraphContent content;
  LetterIds letters;
  std::vector<int> cuts;  ///< where each part begins but the first
};

}  // namespace quorvex
