#pragma once

#include <filesystem>
#include <memory>

namespace quorvex {

class CEngDoc;

/// Reads a transcript without asking the user anything, since that can't be done in the middle of a
/// pass. If the file is open in a window, this is the transcript there; else its change log counts,
/// too. Null when it can't be read.
std::shared_ptr<CEngDoc> ReadQuietly(const std::filesystem::path& path);
/// The same for a job that is about to go on, and may have been renamed since a crash. Its change
/// log is looked for among all others.
std::shared_ptr<CEngDoc> ReadJobQuietly(const std::filesystem::path& path);

/// What the change log alone tells of a job whose file is missing, empty or damaged; else an empty
/// transcript.
std::shared_ptr<CEngDoc> ReadFromLog(const std::filesystem::path& path);

}  // namespace quorvex
