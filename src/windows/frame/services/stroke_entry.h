#pragma once

#include <optional>

#include "core/steno/steno_outline.h"
#include "windows/frame/services/services.h"

namespace quorvex {

/// Lets the user enter strokes, for the translator. Windows call AskForStrokes of
/// windows/writers/strokes, which also takes strokes to start from.
class StrokeEntry {
 public:
  /// Nothing when cancelled.
  virtual std::optional<StenoOutline> AskForStrokes(StrokesWanted wanted) = 0;

 protected:
  ~StrokeEntry() = default;
};

}  // namespace quorvex
