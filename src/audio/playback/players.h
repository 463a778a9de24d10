#pragma once

#include <atomic>
#include <memory>
#include <optional>
#include <vector>

#include "audio/audio_worker.h"
#include "audio/playback/mci_player.h"

namespace quorvex {

/// The playback of one channel or several, as the engine's thread sees it. It has a thread and a
/// connection of its own, so that nothing it does can hold up a recording.
class Players {
 public:
  Players(std::unique_ptr<SoundSystem> sound, AudioReports& reports);

  /// Plays these sounds together, in place of what is playing.
  void Play(std::vector<SoundOpener> sounds, const PlayManner& manner);
  void Stop();
  bool IsPlaying() const { return progress_ && progress_->plays; }
  /// The place that is being heard, or was last. Nothing before the first playback.
  std::optional<std::int64_t> GetPosition() const;

 private:
  struct Progress {
    std::atomic<bool> plays = true;
    std::atomic<std::int64_t> position = 0;
  };

  bool Step();

  std::shared_ptr<Progress> progress_;

  // Used on the playing thread only.
  std::unique_ptr<SoundSystem> sound_;
  AudioReports& reports_;
  std::shared_ptr<Progress> running_;
  std::vector<std::unique_ptr<CMCIPlayer>> players_;
  AudioWorker worker_;
};

}  // namespace quorvex
