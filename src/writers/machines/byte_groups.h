#pragma once

#include <cstdint>
#include <functional>
#include <string_view>

#include "core/steno/steno.h"

namespace quorvex {

/// Makes strokes of a stream in which each byte has six keys and the number of their group. The
/// groups of a stroke rise; those without keys are left out.
class ByteGroupDecoder {
 public:
  explicit ByteGroupDecoder(std::function<void(const StenoKeys&)> on_stroke)
      : on_stroke_(std::move(on_stroke)) {}

  void Add(std::string_view bytes);
  /// Ends the stroke that is being collected.
  void FlushStroke();

 private:
  void AddStreamByte(std::uint8_t byte);

  std::function<void(const StenoKeys&)> on_stroke_;
  StenoKeys keys_;
  int group_ = 0;  ///< of the last byte
};

}  // namespace quorvex
