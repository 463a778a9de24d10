#pragma once

#include <string>
#include <vector>

#include "document/files/transcript_data.h"
#include "document/sharing/change_taker.h"

namespace quorvex {

/// Makes the changes that lead from `base` to `theirs` in `own`, which has changed as well. Returns
/// what wasn't taken, in words for the peer's user.
std::vector<std::u16string> MergeHeader(const TranscriptData& base, const TranscriptData& theirs,
                                        TranscriptData& own, Precedence precedence);

/// To be called when labels that were added here have got other numbers, since a peer has added
/// some as well. `labels` is the list as it was here, with new ones from `first` on.
void RenumberNewLabels(CEngDoc& document, const std::vector<std::u16string>& labels,
                       std::size_t first);

}  // namespace quorvex
