#pragma once

#include <filesystem>

namespace quorvex {

/// Joins the dictionary of a job that comes back, from a scopist or a stick, with the one that was
/// written here meanwhile: either has words that the other lacks. `transcript` is that of the job
/// here; the one that comes lies beside its dictionary. False when they are no versions of one job
/// or there is nothing to join, so that the file is to be treated like any other.
bool JoinReturnedDictionary(const std::filesystem::path& coming,
                            const std::filesystem::path& present,
                            const std::filesystem::path& transcript);

}  // namespace quorvex
