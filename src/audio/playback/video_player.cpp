#include "audio/playback/video_player.h"

#include <algorithm>
#include <string>
#include <utility>
#include <vector>

#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include "core/time/clock.h"

namespace quorvex {
namespace {

/// Starts a program. Returns its process, or 0 when there is no such program.
int Spawn(std::vector<std::string> words) {
  std::vector<char*> arguments;
  for (std::string& word : words) arguments.push_back(word.data());
  arguments.push_back(nullptr);
  pid_t process = 0;
  const int error =
      posix_spawnp(&process, arguments[0], nullptr, nullptr, arguments.data(), environ);
  return error == 0 ? process : 0;
}

}  // namespace

bool VideoPlayer::Play(const std::filesystem::path& file, std::int64_t start_ms) {
  Stop();
  start_ms = std::max<std::int64_t>(start_ms, 0);
  const std::string seconds =
      std::to_string(start_ms / 1000) + "." + std::to_string(1000 + start_ms % 1000).substr(1);
  // It stays in sight while the keyboard is the transcript's. A whole path can't be taken for an
  // option or an address.
  const std::string path = std::filesystem::absolute(file).string();
  const std::vector<std::string> players[] = {
      {"mpv", "--no-terminal", "--ontop", "--autofit-larger=40%", "--geometry=100%:100%",
       "--start=" + seconds, path},
      {"vlc", "--quiet", "--video-on-top", "--play-and-exit", "--start-time=" + seconds, path},
      {"ffplay", "-loglevel", "quiet", "-alwaysontop", "-autoexit", "-ss", seconds, path},
  };
  for (const auto& player : players) {
    if (process_ == 0) process_ = Spawn(player);
  }
  is_opening_ = process_ != 0;
  if (!is_opening_) return false;
  start_ = start_ms;
  begun_ = Clock::Get().Steady();
  halted_.reset();
  return true;
}

void VideoPlayer::Pause() {
  if (IsPlaying()) paused_ = kill(process_, SIGSTOP) == 0;
  if (paused_) Halt();
}

void VideoPlayer::Halt() const {
  if (!halted_) halted_ = Clock::Get().Steady();
}

void VideoPlayer::Stop() {
  paused_ = false;
  if (!IsPlaying()) return;
  kill(process_, SIGKILL);
  waitpid(process_, nullptr, 0);
  process_ = 0;
  Halt();
}

bool VideoPlayer::IsPlaying() const {
  if (process_ != 0 && waitpid(process_, nullptr, WNOHANG) != 0) {
    process_ = 0;
    Halt();
  }
  return process_ != 0;
}

std::optional<std::int64_t> VideoPlayer::EstimatePosition() const {
  if (begun_ == Time()) return {};
  (void)IsPlaying();  // notices that the user has closed it
  const auto shown = halted_.value_or(Clock::Get().Steady()) - begun_;
  return start_ + std::chrono::duration_cast<std::chrono::milliseconds>(shown).count();
}

bool VideoPlayer::MayHaveTakenKeyboard() {
  constexpr std::chrono::seconds kLongestOpening(10);
  return std::exchange(is_opening_, false) && IsPlaying() &&
         Clock::Get().Steady() - begun_ < kLongestOpening;
}

}  // namespace quorvex
