#pragma once

#include <string_view>
#include <vector>

#include "document/model/paragraph_content.h"

namespace quorvex {

/// The strokes of a paragraph in the order they came. Only counted ones have numbers; the others
/// stay behind the counted stroke before them.
class StrokeUnits {
 public:
  const std::vector<ParagraphUnit>& all() const { return units_; }
  int size() const { return static_cast<int>(units_.size()); }
  int counted() const { return size() - uncounted_; }

  /// The index of stroke number n among the units; their number when there are fewer strokes.
  int FindStroke(int n) const;

  void Replace(int index, int count, const ParagraphUnit* units, int new_count);
  void Set(int index, const ParagraphUnit& unit) { Replace(index, 1, &unit, 1); }
  void Append(const ParagraphUnit& unit) { Replace(size(), 0, &unit, 1); }

  /// Finds the first run of strokes with these keys (six bytes for each) from stroke number `from`
  /// on. If the paragraph ends within a run, that is a match too, and `matched` says how far it
  /// goes.
  struct Match {
    int stroke = -1;  ///< number of its first stroke; -1: no match
    int matched = 0;
  };
  Match Find(std::string_view keys, int from) const;

 private:
  std::vector<ParagraphUnit> units_;
  int uncounted_ = 0;
};

}  // namespace quorvex
