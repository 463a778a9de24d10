#pragma once

#include <filesystem>
#include <string_view>
#include <vector>

#include "dictionary/dix_entry.h"

namespace quorvex {

/// A dictionary of the previous generation: a table of blocks, each with the entries that begin
/// with one stroke.
class CDixOld {
 public:
  /// `file` is the whole file, with the signature at its start.
  explicit CDixOld(std::string_view file);

  /// The entries in the file's order. A block that isn't in the file gives one entry "!Err!".
  std::vector<DixEntry>& entries() { return entries_; }
  /// Whether a block lies or runs past the file's end.
  bool IsDamaged() const { return is_damaged_; }

 private:
  void ReadBlock(std::string_view block, LayoutId layout, std::string_view first_stroke);

  std::vector<DixEntry> entries_;
  bool is_damaged_ = false;
};

/// Reads such a file into `entries` and keeps a copy of it in the folder OLD. False when the user
/// has been told that one of the two failed.
bool ConvertBlockDictionary(const std::filesystem::path& file, std::vector<DixEntry>& entries);

}  // namespace quorvex
