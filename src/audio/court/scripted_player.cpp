#include <thread>

#include <spawn.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include "audio/court/court_player.h"
#include "core/log.h"
#include "core/text/strings.h"
#include "core/time/clock.h"

namespace quorvex {
namespace {

/// The program reads from a socket, which unlike a pipe can be written to safely when it has gone.
class ScriptedPlayer final : public CourtPlayer {
 public:
  explicit ScriptedPlayer(int socket) : socket_(socket) {}
  ~ScriptedPlayer() override {
    Send("close");
    close(socket_);
  }

  void SetClientName(std::string_view name) override { Send("name " + std::string(name)); }
  void SetPlayPosition(std::int32_t time) override {
    const auto [hour, minute, second, hundredths] = MsToTimeBytes(time);
    Send("position " + FormatTwoDigits(hour) + ":" + FormatTwoDigits(minute) + ":" +
         FormatTwoDigits(second) + "." + FormatTwoDigits(hundredths) + "0");
  }
  void StartPlayback() override { Send("play"); }
  void HaltPlayback() override { Send("halt"); }

 private:
  void Send(std::string line) {
    line += '\n';
    if (send(socket_, line.data(), line.size(), MSG_NOSIGNAL | MSG_DONTWAIT) < 0) {
      WriteLog("The court-recording player doesn't listen.");
    }
  }

  const int socket_;
};

}  // namespace

std::unique_ptr<CourtPlayer> StartScriptedPlayer(const std::string& program) {
  int ends[2];
  if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) != 0) return nullptr;
  posix_spawn_file_actions_t actions;
  posix_spawn_file_actions_init(&actions);
  posix_spawn_file_actions_adddup2(&actions, ends[1], STDIN_FILENO);
  std::string name = program;
  char* const arguments[] = {name.data(), nullptr};
  pid_t process = 0;
  const int error = posix_spawnp(&process, name.c_str(), &actions, nullptr, arguments, environ);
  posix_spawn_file_actions_destroy(&actions);
  close(ends[1]);
  if (error != 0) {
    close(ends[0]);
    return nullptr;
  }
  std::thread([process] { waitpid(process, nullptr, 0); }).detach();
  return std::make_unique<ScriptedPlayer>(ends[0]);
}

}  // namespace quorvex
