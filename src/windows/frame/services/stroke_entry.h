#pragma once

#include <optional>
#include <string>

#include "windows/frame/services/services.h"

namespace quorvex {

/// Lets the user enter strokes.
class StrokeEntry {
 public:
  /// As a dictionary key; nothing when cancelled.
  virtual std::optional<std::string> AskForStrokes() = 0;

 protected:
  ~StrokeEntry() = default;
};

}  // namespace quorvex
