#pragma once

#include <string>
#include <vector>

#include "document/sharing/change_taker.h"
#include "settings/values/speaker_entry.h"

namespace quorvex {

struct MergedNames {
  std::vector<std::string> refused;    ///< names that a peer has given and that were not taken
  std::vector<std::string> different;  ///< the peer's names that nobody has here
};

/// As `MergeHeader`, for the list of speakers. People are merged one by one wherever they stand in
/// the lists.
MergedNames MergeSpeakers(const ChangeTaker& take, const std::vector<SpeakerEntry>& base,
                          const std::vector<SpeakerEntry>& theirs, std::vector<SpeakerEntry>& own);

}  // namespace quorvex
