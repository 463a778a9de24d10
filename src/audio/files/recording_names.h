#pragma once

#include <cstdint>
#include <filesystem>
#include <vector>

namespace quorvex {

class CEngDoc;

inline constexpr int kAudioChannels = 8;

/// Channel 0 is "smith.wav", channel 1 "smith_2.wav".
std::filesystem::path ChannelFileName(const std::filesystem::path& base, int channel);

/// Where the first channel of a job is recorded. Transcripts whose names are the same up to a "_"
/// share a recording, unless one has its own, as a job that was renamed has.
std::filesystem::path GetRecordingPath(const std::filesystem::path& name);
/// Has a new job of a case record into a file of its own from now on. What has its name in the
/// folders for all jobs is another's.
void BeginRecording(const std::filesystem::path& name);

/// The first channel that is played for a name: a ".wav" or else an ".avi" file, beside it or in
/// the user's audio folders. When there is none, the place where it was looked for.
std::filesystem::path FindPlayFile(const std::filesystem::path& name);

/// The same for a transcript, which may name another job's recording.
std::filesystem::path FindRecording(const CEngDoc& document);
/// The files with the sound of a transcript. What was recorded on another computer may be brought
/// later, to one of the user's audio folders or beside the job's own file as "smith (1).wav".
std::vector<std::filesystem::path> ListRecordings(const CEngDoc& document);
/// The one of them that isn't silent just before a stamp: each recording of a job goes on behind
/// what was recorded elsewhere.
std::filesystem::path FindRecordingAt(const CEngDoc& document, std::int64_t stamp);
/// To be called when a transcript gets a recording of its own. Until then a block that was written
/// to a file has that of the job from which it came.
void UseOwnRecording(CEngDoc& document);

}  // namespace quorvex
