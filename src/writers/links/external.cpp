#include "writers/links/external.h"

#include <chrono>
#include <optional>
#include <string>
#include <thread>
#include <vector>

#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include "command_ids.h"
#include "core/files/paths.h"
#include "core/log.h"
#include "core/prompts.h"
#include "core/text/chars.h"
#include "string_ids/core.h"
#include "string_ids/interchange.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;
using Outcome = CExternal::Outcome;

constexpr std::chrono::milliseconds kLookEvery{10};

constexpr struct {
  std::string_view word;
  int system;
} kOwnFormats[] = {{"DFMC", str::kSystemMicrocat},
                   {"DFST", str::kSystemStenturaFormat},
                   {"DFSV", str::kSystemStenovations},
                   {"DFCC", str::kSystemCaseCatalyst}};

/// A path as an argument: a whole one can't be taken for an option.
std::string PathArgument(const fs::path& path) {
  std::error_code ignored;
  return fs::absolute(path, ignored).string();
}

/// The process gets none of our files, ports and locks.
std::optional<pid_t> Start(std::vector<std::string> arguments) {
  std::vector<char*> pointers;
  for (std::string& argument : arguments) pointers.push_back(argument.data());
  pointers.push_back(nullptr);
  posix_spawn_file_actions_t actions;
  posix_spawn_file_actions_init(&actions);
  posix_spawn_file_actions_addclosefrom_np(&actions, STDERR_FILENO + 1);
  pid_t process = 0;
  const int error = posix_spawn(&process, pointers[0], &actions, nullptr, pointers.data(), environ);
  posix_spawn_file_actions_destroy(&actions);
  return error == 0 ? std::optional(process) : std::nullopt;
}

Outcome WaitFor(pid_t process) {
  const auto progress = StartProgress(cmd::kConvert, str::kProcessing);
  while (progress->Advance(0)) {
    int status = 0;
    const pid_t ended = waitpid(process, &status, WNOHANG);
    if (ended != 0) return ended == process && status == 0 ? Outcome::kDone : Outcome::kFailed;
    std::this_thread::sleep_for(kLookEvery);
  }
  // It may be in the midst of talking to a writer.
  std::thread([process] { waitpid(process, nullptr, 0); }).detach();
  return Outcome::kCancelled;
}

}  // namespace

Outcome CExternal::Run(const fs::path& source, const fs::path& target,
                       std::string_view format) const {
  for (const auto& [word, system] : kOwnFormats) {
    if (word != ToUpperCase(format)) continue;
    return convert_(source, target, system) ? Outcome::kDone : Outcome::kFailed;
  }
  const std::optional<pid_t> process = Start(
      {PathArgument(program_), PathArgument(source), PathArgument(target), std::string(format)});
  if (process) return WaitFor(*process);
  WriteLog(PathText(program_) + " did not start.");
  return Outcome::kNotStarted;
}

}  // namespace quorvex
