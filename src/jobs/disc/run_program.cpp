#include "jobs/disc/run_program.h"

#include <cerrno>
#include <csignal>
#include <utility>

#include <fcntl.h>
#include <poll.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

namespace quorvex {
namespace {

constexpr int kLookEveryMs = 100;

/// Starts a program that writes to `output` and gets none of our files, ports and locks. Returns 0
/// when it didn't start.
pid_t StartWritingTo(int output, std::vector<std::string> arguments) {
  std::vector<char*> pointers;
  for (std::string& argument : arguments) pointers.push_back(argument.data());
  pointers.push_back(nullptr);
  posix_spawn_file_actions_t actions;
  posix_spawn_file_actions_init(&actions);
  posix_spawn_file_actions_addopen(&actions, STDIN_FILENO, "/dev/null", O_RDONLY, 0);
  posix_spawn_file_actions_adddup2(&actions, output, STDOUT_FILENO);
  posix_spawn_file_actions_adddup2(&actions, output, STDERR_FILENO);
  posix_spawn_file_actions_addclosefrom_np(&actions, STDERR_FILENO + 1);
  pid_t process = 0;
  const int error =
      posix_spawnp(&process, pointers[0], &actions, nullptr, pointers.data(), environ);
  posix_spawn_file_actions_destroy(&actions);
  return error == 0 ? process : 0;
}

/// Adds what has come to the text. False at the end.
bool ReadSome(int input, std::string& text) {
  pollfd wanted{input, POLLIN, 0};
  if (poll(&wanted, 1, kLookEveryMs) <= 0) return true;
  char piece[4096];
  const ssize_t count = read(input, piece, sizeof piece);
  if (count > 0) text.append(piece, static_cast<std::size_t>(count));
  return count > 0 || (count < 0 && errno == EINTR);
}

std::vector<std::string> ReadLines(int input, pid_t process, const LineWatch& watch) {
  std::vector<std::string> lines;
  bool was_asked_to_end = false;
  const auto tell = [&](const std::string& line) {
    if (watch && !watch(line) && !std::exchange(was_asked_to_end, true)) kill(process, SIGTERM);
  };
  for (std::string text; ReadSome(input, text); tell({})) {
    for (std::size_t end; (end = text.find('\n')) != text.npos; text.erase(0, end + 1)) {
      tell(lines.emplace_back(text, 0, end));
    }
  }
  return lines;
}

}  // namespace

std::optional<ProgramOutput> RunProgram(std::vector<std::string> arguments,
                                        const LineWatch& watch) {
  int ends[2];
  if (pipe2(ends, O_CLOEXEC) != 0) return std::nullopt;
  const pid_t process = StartWritingTo(ends[1], std::move(arguments));
  close(ends[1]);
  ProgramOutput output;
  if (process != 0) output.lines = ReadLines(ends[0], process, watch);
  close(ends[0]);
  if (process == 0) return std::nullopt;
  int status = -1;
  while (waitpid(process, &status, 0) < 0 && errno == EINTR) {
  }
  output.succeeded = status == 0;
  return output;
}

}  // namespace quorvex
