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
  /// When realtime went on after a crash; none once somebody has written since. A colleague may
  /// have taken over the captions meanwhile.
  std::optional<std::chrono::steady_clock::time_point> resumed_at;
};

}  // namespace quorvex
