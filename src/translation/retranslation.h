#pragma once

#include <deque>
#include <string>

#include "translation/longest_match.h"

namespace quorvex {

/// How many strokes each of the last entries has used. When a stroke is taken back, the one that
/// follows may make a longer entry with them.
class WrittenEntries {
 public:
  void Add(int strokes);
  /// The last entry has been taken back.
  void RemoveLast() {
    if (!strokes_.empty()) strokes_.pop_back();
  }
  void Clear() { strokes_.clear(); }

  int CountStrokes() const;
  /// How many entries have to be taken back because a longer one may begin with theirs. `keys` are
  /// the strokes of all entries here and of what waits behind them.
  int CountUndecided(const std::string& keys, LayoutId layout,
                     const DictionarySearch& search) const;

 private:
  std::deque<int> strokes_;
};

}  // namespace quorvex
