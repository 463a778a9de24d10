#pragma once

#include <filesystem>
#include <string_view>

namespace quorvex {

/// From now on, a crash leaves a report in `folder` ("Qvx7008Dmp45296780.dmp") that says where it
/// happened. The crashed process can't be trusted to show a message, so it starts `program` anew
/// with kCrashOption, and that one tells the user.
void WatchForCrashes(const std::filesystem::path& folder, std::string_view version,
                     const std::filesystem::path& program);
/// Called when the program is about to leave: a crash from here on isn't worth a report.
void StopWatchingForCrashes();

/// The message for a signal, which the newly started program shows to the user.
const char* DescribeCrash(int signal, int code);

inline constexpr char kCrashOption[] = "--crashed";

}  // namespace quorvex
