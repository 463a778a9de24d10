#pragma once

#include <deque>
#include <filesystem>

#include "session/shared/entry_offers.h"

namespace quorvex {

// Offers wait in a file as long as nobody has answered them: the guests' texts hold for the job
// meanwhile, and whoever has ended the program or lost it is to be asked all the same.

/// No file when nothing waits.
Result KeepOffers(const std::filesystem::path& file, const std::deque<EntryOffer>& offers);
/// Without those for a dictionary that is gone.
std::deque<EntryOffer> ReadKeptOffers(const std::filesystem::path& file);

}  // namespace quorvex
