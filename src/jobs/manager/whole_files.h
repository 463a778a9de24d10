#pragma once

#include <filesystem>
#include <vector>

namespace quorvex {

/// A job's own files have all words, and so has an archive of them. Asks before they go to somebody
/// by mail, though the transcript hides some as redacted: he may be counsel, and not the scopist.
bool MayMailWhole(const std::vector<std::filesystem::path>& files);

}  // namespace quorvex
