#pragma once

#include <filesystem>

namespace quorvex {

// Files that another one may overwrite without a question. Each question too many hides the one
// that matters.

/// Whether a file of a backup is the one that comes, or what that was when it was last backed up.
/// What may be another job's or another computer's is no such state; but settings never are asked
/// about, as when they are restored.
bool IsEarlierState(const std::filesystem::path& old, const std::filesystem::path& coming);

/// Whether the program has made this dictionary or word list for a new user, who has changed
/// nothing in it since. On a new computer it is later than that of ten years.
bool IsAsItBegan(const std::filesystem::path& file);

}  // namespace quorvex
