#include "dictionary/store/dix_key_table.h"

#include <algorithm>
#include <bit>

namespace quorvex {
namespace {

std::uint64_t Mix(std::uint64_t hash, std::uint64_t value) {
  const auto product = static_cast<unsigned __int128>(hash ^ value) * 0x9E3779B97F4A7C15ull;
  return static_cast<std::uint64_t>(product) ^ static_cast<std::uint64_t>(product >> 64);
}

/// Calls `visit` with the hash and the length of every beginning of a key, stroke by stroke, until
/// it answers false. A text key is looked for as a whole only.
template <typename Visit>
void ForEachBeginning(std::uint32_t key_flags, std::string_view key, Visit visit) {
  std::uint64_t hash = Mix(0x2545F4914F6CDD1Dull, key_flags);
  if (key_flags & DixEntry::kTextKeyBit) {
    visit(Mix(hash, std::hash<std::string_view>()(key)), key.size());
    return;
  }
  std::size_t length = 0;
  do {
    const std::size_t step = std::min(kKeyBytes, key.size() - length);
    std::uint64_t stroke = 0;
    key.copy(reinterpret_cast<char*>(&stroke), step, length);
    hash = Mix(hash, stroke);
    length += step;
  } while (visit(hash, length) && length < key.size());
}

}  // namespace

void DixKeyTable::Clear() {
  nodes_.clear();
  used_ = 0;
}

void DixKeyTable::Reserve(std::size_t entries) {
  // Entries share their first strokes, so that most add little more than one node.
  const std::size_t wanted = std::bit_ceil(2 * (used_ + entries) + 16);
  if (wanted > nodes_.size()) Resize(wanted);
}

void DixKeyTable::Add(std::uint32_t id) {
  const DixEntry& entry = entries_[id];
  ForEachBeginning(entry.KeyFlags(), entry.key, [&](std::uint64_t hash, std::size_t length) {
    Node& node = NodeFor(hash, id, length);
    if (length == entry.key.size()) {
      node.entry = id;
    } else {
      ++node.longer;
    }
    return true;
  });
}

void DixKeyTable::Remove(std::uint32_t id) {
  const DixEntry& entry = entries_[id];
  ForEachBeginning(entry.KeyFlags(), entry.key, [&](std::uint64_t hash, std::size_t length) {
    Node& node = NodeFor(hash, id, length);
    if (length == entry.key.size()) {
      node.entry = kNone;
    } else {
      --node.longer;
    }
    return true;
  });
}

std::optional<std::uint32_t> DixKeyTable::Find(std::uint32_t key_flags,
                                               std::string_view key) const {
  std::uint64_t whole = 0;
  ForEachBeginning(key_flags, key, [&](std::uint64_t hash, std::size_t) {
    whole = hash;
    return true;
  });
  const Node* node = FindNode(whole, key_flags, key);
  if (!node || node->entry == kNone) return {};
  return node->entry;
}

DixKeyTable::Match DixKeyTable::FindLongest(std::uint32_t key_flags, std::string_view run) const {
  Match match;
  ForEachBeginning(key_flags, run, [&](std::uint64_t hash, std::size_t length) {
    const Node* node = FindNode(hash, key_flags, run.substr(0, length));
    if (!node) return false;  // without a node for this beginning no entry goes on from here
    if (node->entry != kNone) match.id = node->entry;
    match.longer = length == run.size() && node->longer > 0;
    return true;
  });
  return match;
}

const DixKeyTable::Node* DixKeyTable::FindNode(std::uint64_t hash, std::uint32_t key_flags,
                                               std::string_view run) const {
  if (nodes_.empty()) return nullptr;
  for (std::size_t at = hash;; ++at) {
    const Node& node = nodes_[at & (nodes_.size() - 1)];
    if (node.witness == kNone) return nullptr;
    if (node.hash != hash || node.length != run.size()) continue;
    const DixEntry& witness = entries_[node.witness];
    if (witness.KeyFlags() == key_flags && witness.key.starts_with(run)) return &node;
  }
}

DixKeyTable::Node& DixKeyTable::NodeFor(std::uint64_t hash, std::uint32_t id, std::size_t length) {
  const DixEntry& entry = entries_[id];
  const std::string_view run = std::string_view(entry.key).substr(0, length);
  if (const Node* node = FindNode(hash, entry.KeyFlags(), run)) return const_cast<Node&>(*node);

  if (4 * (used_ + 1) > 3 * nodes_.size()) Resize(std::max<std::size_t>(16, 2 * nodes_.size()));
  std::size_t at = hash & (nodes_.size() - 1);
  while (nodes_[at].witness != kNone) at = (at + 1) & (nodes_.size() - 1);
  ++used_;
  nodes_[at] = {.hash = hash, .length = static_cast<std::uint32_t>(length), .witness = id};
  return nodes_[at];
}

void DixKeyTable::Resize(std::size_t nodes) {
  std::vector<Node> old(nodes);
  old.swap(nodes_);
  for (const Node& node : old) {
    if (node.witness == kNone) continue;
    std::size_t at = node.hash & (nodes - 1);
    while (nodes_[at].witness != kNone) at = (at + 1) & (nodes - 1);
    nodes_[at] = node;
  }
}

}  // namespace quorvex
