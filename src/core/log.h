#pragma once

#include <filesystem>
#include <string_view>

namespace quorvex {

/// Opens the program's log file. If it has grown past 4 MB, only its last 2 MB are kept. While no
/// log is open, its lines go to standard error.
void OpenLog(const std::filesystem::path& path);
void CloseLog();

/// Adds a line with date and time in front. Says what happened, never what was said, typed or used
/// as a password. May be called from any thread.
void WriteLog(std::string_view line);

}  // namespace quorvex
