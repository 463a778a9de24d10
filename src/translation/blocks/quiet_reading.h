#pragma once

#include <filesystem>
#include <memory>

namespace quorvex {

class CEngDoc;

/// The transcript of a file, as it is in its window if it has one; none when it can't be read.
/// Opening it the usual way might ask the user something, which can't be done in the middle of a
/// pass.
std::shared_ptr<CEngDoc> ReadQuietly(const std::filesystem::path& path);

}  // namespace quorvex
