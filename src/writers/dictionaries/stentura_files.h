#pragma once

#include <optional>
#include <string>

#include "writers/dictionaries/stentura_tree.h"

namespace quorvex {

/// The bytes of a Stentura's two dictionary files.
///
/// Nodes are named by words of 32 bits: their key byte, two flags, and an offset of 22 bits into
/// one of the files.
struct StenturaFiles {
  /// ".dct": 256 words for the first byte of a key, then the inner nodes, each a count and the
  /// words of its children and its text.
  std::string nodes;
  /// ".txt": buckets, and the texts of inner nodes.
  std::string texts;
};

/// The files of a tree. Nothing when one grows beyond what an offset reaches.
std::optional<StenturaFiles> WriteStenturaTree(const StenturaNode& root);
/// The tree that files hold. Nothing when they are damaged.
std::optional<StenturaNode> ReadStenturaTree(const StenturaFiles& files);

}  // namespace quorvex
