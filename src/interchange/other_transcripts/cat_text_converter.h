#pragma once

#include "core/prompts.h"
#include "interchange/other_systems/conversion.h"

namespace quorvex {

/// Turns transcripts of other systems into RTF/CRE, and RTF/CRE into those of Premier Power and
/// XEC-2001. `system` is the id of the string that names the system.
class CatTextConverter {
 public:
  enum Kind { kFromRtf = 0, kToRtf = 1 };

  explicit CatTextConverter(Progress& progress) : progress_(progress) {}

  static bool Knows(int system, Kind kind);
  /// The file that some systems keep beside a transcript, mostly with its strokes. Empty for none.
  static std::string CompanionNotesName(std::string_view transcript, int system);

  /// Converts a file. Without its companion a transcript comes without strokes.
  ConversionResult Convert(const std::filesystem::path& source, const std::filesystem::path& target,
                           int system, Kind kind);
  /// The same into RTF/CRE in memory, for a system that is known.
  std::string ToRtf(std::string_view transcript, std::optional<std::string_view> companion,
                    int system);

 private:
  Progress& progress_;
};

}  // namespace quorvex
