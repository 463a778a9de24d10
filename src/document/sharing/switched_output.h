#pragma once

#include <chrono>
#include <optional>

namespace quorvex {

class CEngDoc;

/// When output came on again behind words off the record: `document.Get<SwitchedOutput>()`. What a
/// guest typed until then may still be on its way.
struct SwitchedOutput {
  explicit SwitchedOutput(CEngDoc& /*document*/) {}

  std::optional<std::chrono::steady_clock::time_point> on_since;
};

}  // namespace quorvex
