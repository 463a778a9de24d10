#pragma once

#include <cstdint>
#include <filesystem>
#include <vector>

#include "document/files/named_recordings.h"

namespace quorvex {

class CEngDoc;

inline constexpr int kAudioChannels = 8;

/// Channel 0 is "smith.wav", channel 1 "smith_2.wav".
std::filesystem::path ChannelFileName(const std::filesystem::path& base, int channel);

/// Where the first channel of a job is recorded. Transcripts whose names are the same up to a "_"
/// share a recording, unless one has its own, as a job that was renamed has, and each take of
/// several reporters.
std::filesystem::path GetRecordingPath(const std::filesystem::path& name);
/// Has a new job record into a file of its own from now on if it is one of a case, since what has
/// its name in the folders for all jobs is another's, or begins a name with a "_" itself.
void BeginRecording(const std::filesystem::path& name);

/// The first channel that is played for a name: a ".wav" or else an ".avi" file, beside it or in
/// the user's audio folders. When there is none, the place where it was looked for.
std::filesystem::path FindPlayFile(const std::filesystem::path& name);

/// The same for a transcript. A separated volume and an excerpt name the recording of the job from
/// which they come; that is found also when the job was renamed or moved.
std::filesystem::path FindRecording(const CEngDoc& document);
/// Has a transcript name the recordings of other jobs where they are now. False if it does already.
bool NamePresentPlaces(CEngDoc& document);
/// The files with the sound of a transcript. What was recorded on another computer may be brought
/// later, to one of the user's audio folders or beside the job's own file as "smith (1).wav".
std::vector<std::filesystem::path> ListRecordings(const CEngDoc& document);
/// The one of them that isn't silent just before a stamp: each recording of a job goes on behind
/// what was recorded elsewhere.
std::filesystem::path FindRecordingAt(const CEngDoc& document, std::int64_t stamp);
/// To be called when a transcript gets a recording of its own. A block that was written to a file
/// has that of the job from which it came until then, and keeps it for its earlier words.
void UseOwnRecording(CEngDoc& document);

}  // namespace quorvex
