#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "layout/page.h"

namespace quorvex {

/// Finds the misspelled words on finished pages. Answers of the speller are kept until its word
/// lists change.
class SpellingMarks {
 public:
  /// The strips to mark, below the words. Lines with tabs have none, nor have words that are right
  /// in this transcript.
  std::vector<PageRect> Find(std::span<const Page> pages,
                             const std::unordered_set<std::u16string>& accepted = {});

 private:
  bool IsCorrect(const std::u16string& word);

  std::unordered_map<std::u16string, bool> known_;
  std::uint64_t revision_ = 0;
};

}  // namespace quorvex
