#include "audio/playback/video_player.h"

#include <algorithm>
#include <string>
#include <vector>

#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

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
  // A whole path can't be taken for an option or an address.
  const std::string path = std::filesystem::absolute(file).string();
  const std::vector<std::string> players[] = {
      {"mpv", "--no-terminal", "--start=" + seconds, path},
      {"vlc", "--quiet", "--play-and-exit", "--start-time=" + seconds, path},
      {"ffplay", "-loglevel", "quiet", "-autoexit", "-ss", seconds, path},
  };
  for (const auto& player : players) {
    if (process_ == 0) process_ = Spawn(player);
  }
  return process_ != 0;
}

void VideoPlayer::Pause() {
  if (IsPlaying()) paused_ = kill(process_, SIGSTOP) == 0;
}

void VideoPlayer::Stop() {
  paused_ = false;
  if (!IsPlaying()) return;
  kill(process_, SIGKILL);
  waitpid(process_, nullptr, 0);
  process_ = 0;
}

bool VideoPlayer::IsPlaying() const {
  if (process_ != 0 && waitpid(process_, nullptr, WNOHANG) != 0) process_ = 0;
  return process_ != 0;
}

}  // namespace quorvex
