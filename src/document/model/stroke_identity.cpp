#include "document/model/stroke_identity.h"

#include "core/time/clock.h"

namespace quorvex {

std::string IdentifyStroke(const ParagraphUnit& stroke) {
  const StrokeTime& time = stroke.time;
  std::string bytes = KeyBytes(stroke.keys);
  for (const int part :
       {time.hour, time.minute, time.second, HundredthsToFrames(time.hundredths)}) {
    bytes += static_cast<char>(part);
  }
  return bytes;
}

StrokeTime ReadSecond(std::string_view identity) {
  const auto part = [&](std::size_t number) {
    return static_cast<std::uint8_t>(identity[kKeyBytes + number]);
  };
  return {.hour = part(0), .minute = part(1), .second = part(2)};
}

}  // namespace quorvex
