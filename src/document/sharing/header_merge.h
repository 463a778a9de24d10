#pragma once

#include <string>
#include <vector>

#include "document/files/transcript_data.h"

namespace quorvex {

/// Which side's form is kept of what both have changed.
enum class Precedence { kOwn, kTheirs };

/// Changes values as a peer has changed them since both sides had `base`.
struct ChangeTaker {
  Precedence precedence;

  /// False if this side has given the value another form meanwhile, which stays.
  template <typename Value>
  bool operator()(const Value& base, const Value& theirs, Value& own) const {
    if (theirs == base || theirs == own) return true;
    if (own != base && precedence == Precedence::kOwn) return false;
    own = theirs;
    return true;
  }
};

/// Makes the changes that lead from `base` to `theirs` in `own`, which has changed as well. Returns
/// what wasn't taken, in words for the peer's user.
std::vector<std::u16string> MergeHeader(const TranscriptData& base, const TranscriptData& theirs,
                                        TranscriptData& own, Precedence precedence);

/// To be called when labels that were added here have got other numbers, since a peer has added
/// some as well. `labels` is the list as it was here, with new ones from `first` on.
void RenumberNewLabels(CEngDoc& document, const std::vector<std::u16string>& labels,
                       std::size_t first);

}  // namespace quorvex
