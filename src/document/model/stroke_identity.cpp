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

}  // namespace quorvex
