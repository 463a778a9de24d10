#pragma once

#include <cstddef>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

inline constexpr std::size_t kStenturaStrokeBytes = 3;
/// The most bytes of a key, and of a text: the files count them in one byte.
inline constexpr std::size_t kStenturaMostBytes = 255;

/// An entry as a node keeps it: with the bytes of its key that follow the node's own.
struct StenturaTail {
  std::string remainder;
  std::string text;
};

/// A node of the tree in which a Stentura looks up strokes byte by byte. A bucket holds a few whole
/// entries and no children. Any other node has at most one tail: the entry whose key ends there.
struct StenturaNode {
  std::uint8_t key_byte = 0;
  bool is_bucket = false;
  std::vector<StenturaTail> tails;
  std::vector<StenturaNode> children;
};

/// The key is one or more whole strokes.
void AddToStenturaTree(StenturaNode& root, std::string_view key, std::string text);
/// All entries with their whole keys, in the order of the tree.
std::vector<StenturaTail> CollectEntries(const StenturaNode& root);

}  // namespace quorvex
