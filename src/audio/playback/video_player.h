#pragma once

#include <cstdint>
#include <filesystem>

namespace quorvex {

/// Shows a video in a player that is installed on the computer.
class VideoPlayer {
 public:
  VideoPlayer() = default;
  ~VideoPlayer() { Stop(); }
  VideoPlayer(const VideoPlayer&) = delete;
  VideoPlayer& operator=(const VideoPlayer&) = delete;

  /// False when there is no player.
  bool Play(const std::filesystem::path& file, std::int64_t start_ms);
  /// The picture stays until the next Play or Stop.
  void Pause();
  void Stop();
  /// Whether the player runs, be it paused. The user may close it at any time.
  bool IsPlaying() const;
  bool IsPaused() const { return paused_ && IsPlaying(); }

 private:
  mutable int process_ = 0;
  bool paused_ = false;
};

}  // namespace quorvex
