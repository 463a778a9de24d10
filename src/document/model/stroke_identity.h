#pragma once

#include <string>
#include <string_view>

#include "document/model/paragraph_content.h"

namespace quorvex {

/// Keys and time of a stroke, by which transcripts and notes know the same one. Notes keep its time
/// in frames.
std::string IdentifyStroke(const ParagraphUnit& stroke);
/// The second in which a stroke was written, from its identity.
StrokeTime ReadSecond(std::string_view identity);
inline constexpr std::size_t kStrokeIdentitySize = kKeyBytes + sizeof(StrokeTime);

}  // namespace quorvex
