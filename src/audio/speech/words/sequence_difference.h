#pragma once

#include <cstdint>
#include <map>
#include <span>
#include <vector>

namespace quorvex {

struct DiffRun {
  enum Op : std::int16_t {
    kEqual,   ///< elements of both
    kInsert,  ///< of the second sequence only
    kRemove,  ///< of the first only
  };
  Op op = kEqual;
  int count = 1;

  bool operator==(const DiffRun&) const = default;
};

/// Appends the runs that turn `a` into `b` with the fewest edits, and returns the number of those.
/// Runs of one kind may follow each other.
int DiffSequences(std::span<const int> a, std::span<const int> b, std::vector<DiffRun>& runs);

/// Gives equal things equal numbers, so that sequences of them can be compared.
template <class Thing>
class Numbering {
 public:
  int Of(const Thing& thing) {
    return numbers_.try_emplace(thing, static_cast<int>(numbers_.size())).first->second;
  }

 private:
  std::map<Thing, int> numbers_;
};

}  // namespace quorvex
