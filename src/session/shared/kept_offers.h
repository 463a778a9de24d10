#pragma once

#include <deque>
#include <filesystem>

#include "core/result.h"
#include "session/shared/entry_offers.h"

namespace quorvex {

// The guests' texts hold for the job until the host has answered. So the waiting offers are kept in
// a file, and the host is asked even when the program has ended or crashed meanwhile.

/// Writes the waiting offers; deletes the file when there are none.
Result KeepOffers(const std::filesystem::path& file, const std::deque<EntryOffer>& offers);
/// Reads the offers, without those for a dictionary that no longer exists.
std::deque<EntryOffer> ReadKeptOffers(const std::filesystem::path& file);

}  // namespace quorvex
