#pragma once

#include <chrono>
#include <cstdint>
#include <filesystem>
#include <optional>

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
  /// The place that is being shown, or was last, in milliseconds. Players don't tell it, so it is
  /// only right while the user leaves their own keys alone. Nothing before the first video.
  std::optional<std::int64_t> EstimatePosition() const;
  /// Whether a window that has just taken the keyboard may be the player's. True once for each.
  bool MayHaveTakenKeyboard();

 private:
  using Time = std::chrono::steady_clock::time_point;

  void Halt() const;

  mutable int process_ = 0;
  bool paused_ = false;
  bool is_opening_ = false;
  std::int64_t start_ = 0;
  Time begun_;
  mutable std::optional<Time> halted_;
};

}  // namespace quorvex
