#pragma once

#include <filesystem>
#include <string_view>

#include "core/files/file_version.h"
#include "core/result.h"

namespace quorvex {

// Functions for files that ask the user what to do when something stands in the way.

/// Whether the file may be written: there is none yet, or the user lets it be overwritten.
bool ConfirmOverwrite(const std::filesystem::path& path);

enum class ExistingFile { kOverwrite, kAppend, kCancel };
/// Asks what to do with a file that is there already; kOverwrite when there is none. When the
/// `present` version is newer than the one that is `coming`, the default button doesn't overwrite
/// it.
ExistingFile AskAboutExisting(const std::filesystem::path& target, const FileVersion& present,
                              const FileVersion& coming = {});

/// Copies a file over an existing one, asking first unless `ask` is off, and offers to try again
/// after a failure. False when the target was not written.
bool CopyFileWithPrompt(const std::filesystem::path& source, const std::filesystem::path& target,
                        bool ask = true);
inline bool CopyFileWithRetry(const std::filesystem::path& source,
                              const std::filesystem::path& target) {
  return CopyFileWithPrompt(source, target, false);
}

/// Shows why something failed, with `prefix` in front. Does nothing when it didn't.
void ShowExceptionMessage(std::string_view prefix, const Result& result);

}  // namespace quorvex
