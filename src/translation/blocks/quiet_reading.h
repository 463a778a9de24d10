#pragma once

#include <filesystem>
#include <memory>

namespace quorvex {

class CEngDoc;

/// Reads a transcript without asking the user anything, since that can't be done in the middle of a
/// pass. If the file is open in a window, this is the transcript there; else its change log counts,
/// too. Null when it can't be read.
std::shared_ptr<CEngDoc> ReadQuietly(const std::filesystem::path& path);

}  // namespace quorvex
