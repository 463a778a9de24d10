#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/steno/steno.h"

namespace quorvex {

/// Makes strokes of the StenoRAM's records: one byte for a common stroke, two for most others,
/// three for the rest, and now and then the time of day between them.
class StenoRamDecoder {
 public:
  struct Stroke {
    StenoKeys keys;
    std::optional<StrokeTime> time;  ///< the last that stood before it
  };

  /// A record that is cut off goes on in the next call.
  std::vector<Stroke> Decode(std::string_view bytes);

 private:
  std::string rest_;
  bool time_follows_ = false;
  std::optional<StrokeTime> time_;
};

}  // namespace quorvex
