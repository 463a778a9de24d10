#pragma once

#include <cstdint>
#include <optional>
#include <string_view>
#include <vector>

#include "dictionary/dix_entry.h"

namespace quorvex {

/// Finds entries by their keys: an exact key in one step, the longest entry that a run of strokes
/// begins with in one step for each stroke. For this it has a node for every beginning of every
/// key, which counts the entries that go on from there.
class DixKeyTable {
 public:
  /// The table refers to keys in the store's entries, so these must not be removed before they have
  /// left the table.
  explicit DixKeyTable(const std::vector<DixEntry>& entries) : entries_(entries) {}

  void Clear();
  /// Makes room for this many further entries.
  void Reserve(std::size_t entries);
  void Add(std::uint32_t id);
  void Remove(std::uint32_t id);

  std::optional<std::uint32_t> Find(std::uint32_t key_flags, std::string_view key) const;

  struct Match {
    std::optional<std::uint32_t> id;  ///< the longest entry that the strokes begin with
    bool longer = false;              ///< whether entries begin with all of the strokes and go on
  };
  Match FindLongest(std::uint32_t key_flags, std::string_view run) const;

 private:
  static constexpr std::uint32_t kNone = 0xFFFFFFFF;

  struct Node {
    std::uint64_t hash = 0;
    std::uint32_t length = 0;       ///< length of this beginning of a key, in bytes
    std::uint32_t witness = kNone;  ///< an entry, perhaps deleted, whose key begins this way
    std::uint32_t entry = kNone;    ///< the living entry whose key ends here
    std::uint32_t longer = 0;       ///< how many entries go on from here
  };

  const Node* FindNode(std::uint64_t hash, std::uint32_t key_flags, std::string_view run) const;
  Node& NodeFor(std::uint64_t hash, std::uint32_t id, std::size_t length);
  void Resize(std::size_t nodes);

  const std::vector<DixEntry>& entries_;
  std::vector<Node> nodes_;  ///< a hash table with open addressing, whose size is a power of two
  std::size_t used_ = 0;
};

}  // namespace quorvex
