#pragma once

#include <string>
#include <string_view>

#include "document/model/paragraph_content.h"

namespace quorvex {

/// Keys and time of a stroke, by which transcripts and notes know the same one. Notes keep its time
/// in frames.
std::string IdentifyStroke(const ParagraphUnit& stroke);
inline constexpr std::size_t kStrokeIdentitySize = kKeyBytes + sizeof(StrokeTime);
/// The time in a whole identity, in frames of which a second has 30.
int FrameOfDay(std::string_view identity);

}  // namespace quorvex
