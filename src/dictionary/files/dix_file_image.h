#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "dictionary/dix_entry.h"

namespace quorvex {

/// The first 16 bytes of a dictionary file, and of one in the older block format.
inline constexpr std::string_view kDixMagic = "Qvx 4.0 dict.\r\n\x1A";
inline constexpr std::string_view kOldDixMagic = "Quorvex dict.\r\n\x1A";

/// Is told now and then how far a long task is.
using DixProgress = std::function<void(std::int64_t position)>;

/// What follows the magic in a dictionary file: the length of a text and the text, deflated. The
/// entries are written in steno order. `progress` hears the number of entries done.
std::string BuildFileImage(std::vector<DixEntry> entries, const DixProgress& progress = {});

/// Reads such an image; false when it is damaged. `progress` hears the position in the image.
bool ParseFileImage(std::string_view image, std::vector<DixEntry>& entries,
                    const DixProgress& progress = {});

}  // namespace quorvex
