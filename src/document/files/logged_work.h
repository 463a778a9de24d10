#pragma once

#include <filesystem>

#include "document/files/transcript_data.h"

namespace quorvex {

/// Brings a transcript that has just been read up to date from its change log, which is also found
/// when the transcript has been moved or renamed since, or has come from another computer: that
/// one's log stays for it as it is. Logged paragraphs that don't fit the transcript go into one of
/// their own, and the user is told. True when the log added anything.
///
/// For the one who has the transcript's lock: afterwards the log is ready for new records.
bool TakeUpLoggedWork(const std::filesystem::path& transcript, TranscriptData& data);

/// The same for whoever only looks at the transcript: asks nothing and leaves the log as it is.
/// That of a colleague who is writing there is found beside the transcript. What she has saved
/// since `data` was read is in it, too.
bool ReadLoggedWork(const std::filesystem::path& transcript, TranscriptData& data);

/// The same, with no other log than the transcript's own.
bool ReadOwnLog(const std::filesystem::path& transcript, TranscriptData& data);

/// Whether a transcript was taken away before all of it was saved: its change log is still there,
/// and no transcript beside it is the same under another name.
bool WasTakenAway(const std::filesystem::path& transcript);

}  // namespace quorvex
