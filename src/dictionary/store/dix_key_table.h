#pragma once

#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

#include "dictionary/dix_entry.h"

namespace quorvex {

/// Finds entries by key without any order: one step for an exact key, one for each stroke of a run
/// whose longest beginning is wanted. Holds a node for every beginning of every key, which knows
/// how many entries go on from there.
class DixKeyTable {
 public:
  /// The keys stay in the store's entries, which have to outlive their place in this table.
  explicit DixKeyTable(const std::vector<DixEntry>& entries) : entries_(entries) {}

  void Clear();
  /// Makes room for so many entries more.
  void Reserve(std::size_t entries);
  void Add(std::uint32_t id);
  void Remove(std::uint32_t id);

  std::optional<std::uint32_t> Find(std::uint32_t key_flags, std::string_view key) const;

  struct Match {
    std::optional<std::uint32_t> id;  ///< the longest entry that the run begins with
    bool longer = false;              ///< whether entries go on after the whole run
  };
  Match FindLongest(std::uint32_t key_flags, std::string_view run) const;

 private:
  static constexpr std::uint32_t kNone = 0xFFFFFFFF;

  struct Node {
    std::uint64_t hash = 0;
    std::uint32_t length = 0;       ///< of the beginning, in bytes
    std::uint32_t witness = kNone;  ///< an entry, living or not, whose key begins this way
    std::uint32_t entry = kNone;    ///< the living entry whose key ends here
    std::uint32_t longer = 0;       ///< living entries that go on from here
  };

  const Node* FindNode(std::uint64_t hash, std::uint32_t key_flags, std::string_view run) const;
  Node& NodeFor(std::uint64_t hash, std::uint32_t id, std::size_t length);
  void Resize(std::size_t nodes);

  const std::vector<DixEntry>& entries_;
  std::vector<Node> nodes_;  ///< open addressing; the size is a power of two
  std::size_t used_ = 0;
};

}  // namespace quorvex
