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

/// Called now and then to tell how far a long task is.
using DixProgress = std::function<void(std::int64_t position)>;

/// Builds what follows the magic in a dictionary file: the length of the text, then the deflated
/// text. The entries are sorted by steno. `progress` is told how many of them are done.
std::string BuildFileImage(std::vector<DixEntry> entries, const DixProgress& progress = {});

/// Reads what BuildFileImage makes; false when it is damaged. `progress` is told the position in
/// the image.
bool ParseFileImage(std::string_view image, std::vector<DixEntry>& entries,
                    const DixProgress& progress = {});

}  // namespace quorvex
