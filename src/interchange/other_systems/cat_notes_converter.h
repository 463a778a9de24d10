#pragma once

#include "core/steno/steno.h"
#include "interchange/other_systems/conversion.h"

namespace quorvex {

/// Steno notes of other systems become ours, without times; ours become those of a Stentura. Most
/// formats can't tell a foreign or cut-off file, and what looks like strokes is taken for them.
class CatNotesConverter {
 public:
  /// `layout` is the keyboard that converted strokes get.
  explicit CatNotesConverter(LayoutId layout) : layout_(layout) {}

  /// `system` is the id of the string that names the system.
  static bool Knows(int system);
  ConversionResult Convert(const std::filesystem::path& source, const std::filesystem::path& target,
                           int system) const;
  /// The same in memory, for a system that is known.
  std::string Convert(std::string_view source, int system) const;

 private:
  LayoutId layout_;
};

}  // namespace quorvex
