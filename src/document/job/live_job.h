#pragma once

#include <filesystem>

namespace quorvex {

/// The transcript into which the user has written last in realtime, whatever was opened since.
/// Empty when there was none. It is kept with the computer, so it outlives a crash.
std::filesystem::path FindLiveJob();
void KeepLiveJob(const std::filesystem::path& transcript);

}  // namespace quorvex
