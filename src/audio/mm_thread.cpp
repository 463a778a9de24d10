#include "audio/mm_thread.h"

#include "audio/transcript/shared_audio.h"
#include "core/files/paths.h"
#include "settings/user_set.h"
#include "string_ids/audio.h"
#include "string_ids/core.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

const TranslationSettings& Settings() { return GetUserSet().settings.translation; }

DeviceNames Loudspeakers() {
  return ReadDeviceNames(GetUserSet().profile, DeviceKind::kLoudspeaker);
}

SoundOpener OpenerOf(const fs::path& file) {
  return [file] { return std::optional(OpenSound(file)); };
}

bool IsVideo(const fs::path& file) { return MatchesPattern(file.filename().string(), "*.avi"); }

}  // namespace

CMMThread::CMMThread(const MakeSystem& make)
    : recorders_(make(), reports_), players_(make(), reports_), signals_(make(), unheeded_) {}

void CMMThread::StartRecording(const fs::path& name, std::int64_t recorded_ms) {
  recording_ = GetRecordingPath(name);
  recorders_.Start(recording_, Settings().audio_channels,
                   ReadDeviceNames(GetUserSet().profile, DeviceKind::kMicrophone), recorded_ms);
}

void CMMThread::PlayFile(const fs::path& file, std::int64_t start, int speed, int threshold) {
  StopPlayback();
  played_ = file;
  if (IsVideo(file)) {
    if (!video_.Play(file, start)) reports_.Tell(str::kNoVideoPlayer, PathText(file));
    return;
  }
  const int chosen = std::clamp(Settings().play_channel, 0, kAudioChannels);
  std::vector<SoundOpener> sounds;
  for (int channel = 0; channel < kAudioChannels; ++channel) {
    if (chosen != 0 && chosen != channel + 1) continue;
    const fs::path own = ChannelFileName(file, channel);
    if (IsRegularFile(own)) sounds.push_back(OpenerOf(own));
  }
  if (sounds.empty()) {
    return reports_.Tell(str::kNotFound, PathText(ChannelFileName(file, std::max(chosen - 1, 0))));
  }
  players_.Play(std::move(sounds),
                {start, speed, threshold, Settings().play_device, Loudspeakers()});
}

void CMMThread::PlayWhole(const fs::path& file, bool again) {
  StopPlayback();
  played_ = file;
  players_.Play({OpenerOf(file)}, {.device = Settings().play_device,
                                   .loudspeakers = Loudspeakers(),
                                   .tells_of_device = !again});
}

void CMMThread::PlayShared(SharedAudio& source, std::int64_t start, int speed, int threshold) {
  StopPlayback();
  played_ = source.GetCachePath();
  players_.Play({source.MakeOpener()},
                {start, speed, threshold, Settings().play_device, Loudspeakers()});
}

void CMMThread::PlaySignal(const fs::path& file) {
  if (IsRegularFile(file)) signals_.Play({OpenerOf(file)}, {});
}

void CMMThread::PausePlayback() {
  players_.Stop();
  video_.Pause();
}

void CMMThread::StopPlayback() {
  players_.Stop();
  video_.Stop();
}

std::optional<std::int64_t> CMMThread::GetPlayPosition() const {
  return IsVideo(played_) ? std::nullopt : players_.GetPosition();
}

std::optional<std::int64_t> CMMThread::EstimatePlayPosition() const {
  return IsVideo(played_) ? video_.EstimatePosition() : players_.GetPosition();
}

}  // namespace quorvex
