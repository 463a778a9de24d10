#pragma once

#include <deque>
#include <string>

#include "translation/strokes/longest_match.h"

namespace quorvex {

/// The strokes of the last entries. When one of them is taken back, the stroke that follows may
/// make a longer entry with those before it.
class WrittenEntries {
 public:
  void Add(std::string keys);
  /// Letters that were spelled make no longer entry with anything.
  void AddSpelled() { Add({}); }
  /// The last entry has been taken back.
  void RemoveLast() {
    if (!keys_.empty()) keys_.pop_back();
  }

  /// How many entries have to be taken back because a longer one may begin with theirs and go on
  /// with the keys that wait.
  int CountUndecided(const std::string& waiting, LayoutId layout,
                     const DictionarySearch& search) const;

 private:
  std::deque<std::string> keys_;
};

}  // namespace quorvex
