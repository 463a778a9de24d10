#pragma once

#include <chrono>
#include <optional>

namespace quorvex {

class CEngDoc;

/// When output was switched: `document.Get<SwitchedOutput>()`.
struct SwitchedOutput {
  explicit SwitchedOutput(CEngDoc& /*document*/) {}

  /// Behind words off the record. What a guest typed until then may still be on its way.
  std::optional<std::chrono::steady_clock::time_point> on_since;
  std::optional<std::chrono::steady_clock::time_point> off_since;  ///< none while it is on
  bool has_rested = false;  ///< it was off in this session before `on_since`
  /// A colleague may have taken over the captions at a crash: nothing goes there before whoever is
  /// back has written. Up to this moment that brings what was held back, and later it's left out.
  std::optional<std::chrono::steady_clock::time_point> taken_over_until;

  /// Nobody who ends a broadcast leaves her last words on a screen for longer, and no colleague
  /// lets it stay silent for longer.
  static constexpr std::chrono::seconds kLongestSilence{30};
};

}  // namespace quorvex
