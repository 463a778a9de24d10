#pragma once

#include <filesystem>
#include <string_view>

namespace quorvex {

/// From now on a crash leaves a file in the folder that says where it happened
/// ("Qvx7008Dmp45296780.dmp"). The user hears of it from another run of the program, which gets
/// kCrashOption and the message: this one can't be trusted any more.
void WatchForCrashes(const std::filesystem::path& folder, std::string_view version,
                     const std::filesystem::path& program);
/// The program is about to leave: nothing that goes wrong now is worth a report.
void StopWatchingForCrashes();

/// The message for a signal, as the program's other half shows it.
const char* DescribeCrash(int signal, int code);

inline constexpr char kCrashOption[] = "--crashed";

}  // namespace quorvex
