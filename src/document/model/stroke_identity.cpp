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

int FrameOfDay(std::string_view identity) {
  const auto part = [&](std::size_t i) {
    return static_cast<int>(static_cast<unsigned char>(identity[kKeyBytes + i]));
  };
  return ((part(0) * 60 + part(1)) * 60 + part(2)) * 30 + part(3);
}

}  // namespace quorvex
