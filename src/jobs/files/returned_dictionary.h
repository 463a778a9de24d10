#pragma once

#include <filesystem>

namespace quorvex {

/// Joins a dictionary that comes back, from a scopist, a stick or a backup, with the one that was
/// written here meanwhile: either has words that the other lacks. Names those that have another
/// text in each. `transcript` is that of the job here; the one that comes lies beside its
/// dictionary. Of one that comes alone, as a main dictionary does, only the user knows whose it is.
/// False when they are no versions of one dictionary or there is nothing to join, so that the file
/// is to be treated like any other.
bool JoinReturnedDictionary(const std::filesystem::path& coming,
                            const std::filesystem::path& present,
                            const std::filesystem::path& transcript);

}  // namespace quorvex
