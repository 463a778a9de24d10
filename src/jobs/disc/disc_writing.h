#pragma once

#include <cstdint>
#include <filesystem>
#include <optional>
#include <vector>

#include "jobs/disc/disc_burner.h"

namespace quorvex {

// Burning with the user: questions, progress and messages.

struct ReadyDisc {
  DiscRecorder recorder;
  std::int64_t room = 0;  ///< for files, in kilobytes
};

/// Lets the user choose a recorder and erase the disc in it. Nothing when there is none to write
/// on. `DiscRecorder` of the profile names one that isn't found by itself.
std::optional<ReadyDisc> PrepareDisc();

bool WriteDisc(const ReadyDisc& disc, const std::vector<std::filesystem::path>& files);

}  // namespace quorvex
