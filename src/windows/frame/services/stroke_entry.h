#pragma once

#include <optional>

#include "core/steno/steno_outline.h"
#include "windows/frame/services/services.h"

namespace quorvex {

/// Lets the user enter strokes for the translator. Code in windows calls AskForStrokes of
/// windows/writers/strokes instead, which can also begin with given strokes.
class StrokeEntry {
 public:
  /// Returns the strokes; nothing when cancelled.
  virtual std::optional<StenoOutline> AskForStrokes(StrokesWanted wanted) = 0;

 protected:
  ~StrokeEntry() = default;
};

}  // namespace quorvex
