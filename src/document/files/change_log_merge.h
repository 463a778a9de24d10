#pragma once

#include <unordered_map>
#include <vector>

#include "document/files/transcript_data.h"

namespace quorvex {

/// Puts changed paragraphs into a transcript. Each names its neighbours; where these are missing or
/// contradict each other the old order holds, and no paragraph gets lost.
class ParagraphMerge {
 public:
  explicit ParagraphMerge(std::vector<StoredParagraph> paragraphs);

  void Apply(std::vector<StoredParagraph> changed);
  std::vector<StoredParagraph> Take();

 private:
  std::unordered_map<int, StoredParagraph> paragraphs_;
  std::vector<int> order_;  ///< ids in the order known so far; some paragraphs may be gone
};

}  // namespace quorvex
