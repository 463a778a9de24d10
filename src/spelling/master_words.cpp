#include "spelling/master_words.h"

#include <algorithm>
#include <cerrno>
#include <csignal>
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <functional>
#include <memory>
#include <sstream>
#include <string_view>

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include "core/log.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"

extern char** environ;

namespace quorvex {
namespace {

using TempFile = std::unique_ptr<std::FILE, int (*)(std::FILE*)>;

TempFile MakeTempFile() { return {std::tmpfile(), std::fclose}; }

/// Closes one end of a pipe when it goes out of scope.
class PipeEnd {
 public:
  ~PipeEnd() { Close(); }
  void Close() {
    if (fd >= 0) close(fd);
    fd = -1;
  }
  int fd = -1;
};

void ForEachLine(int fd, const std::function<void(std::string_view)>& use) {
  std::string text;
  char buffer[65536];
  for (ssize_t count = 0; (count = read(fd, buffer, sizeof buffer)) != 0;) {
    if (count < 0 && errno == EINTR) continue;
    if (count < 0) return;
    text.append(buffer, static_cast<std::size_t>(count));
    std::size_t start = 0;
    for (std::size_t end; (end = text.find('\n', start)) != npos; start = end + 1) {
      use(std::string_view(text).substr(start, end - start));
    }
    text.erase(0, start);
  }
}

/// Runs the spelling library's program and calls `use` with each line of its output as it comes.
/// False when the program failed or was stopped. Its input comes from a file, since with two pipes
/// it and we could wait for each other forever.
bool RunAspell(std::vector<std::string> arguments, const std::string& input, std::stop_token stop,
               const std::function<void(std::string_view)>& use) {
  const TempFile in = MakeTempFile();
  if (!in || std::fwrite(input.data(), 1, input.size(), in.get()) != input.size()) return false;
  std::fflush(in.get());
  std::rewind(in.get());
  PipeEnd ours;
  PipeEnd theirs;
  if (int ends[2]; pipe2(ends, O_CLOEXEC) == 0) {
    ours.fd = ends[0];
    theirs.fd = ends[1];
  } else {
    return false;
  }

  posix_spawn_file_actions_t actions;
  posix_spawn_file_actions_init(&actions);
  posix_spawn_file_actions_adddup2(&actions, fileno(in.get()), STDIN_FILENO);
  posix_spawn_file_actions_adddup2(&actions, theirs.fd, STDOUT_FILENO);
  posix_spawn_file_actions_addopen(&actions, STDERR_FILENO, "/dev/null", O_WRONLY, 0);
  arguments.insert(arguments.begin(), "aspell");
  std::vector<char*> argv;
  for (std::string& argument : arguments) argv.push_back(argument.data());
  argv.push_back(nullptr);
  pid_t child = 0;
  const int error = posix_spawnp(&child, "aspell", &actions, nullptr, argv.data(), environ);
  posix_spawn_file_actions_destroy(&actions);
  if (error != 0) return false;
  theirs.Close();
  {
    const std::stop_callback end_it(stop, [child] { kill(child, SIGKILL); });
    ForEachLine(ours.fd, use);
  }
  int status = 0;
  return waitpid(child, &status, 0) == child && status == 0;
}

/// The flags of prefixes that put an article or the like in front of a word, as "l'" and "dell'" in
/// Italian. Each such prefix multiplies all forms of a word, and nobody looks for the forms with
/// one.
std::string FindElisions(const DictionaryNames& names) {
  const std::string language = names.language.substr(0, names.language.find('_'));
  std::string signs;
  std::ifstream lines(std::filesystem::path(names.data_folder) / (language + "_affix.dat"));
  for (std::string line; std::getline(lines, line);) {
    std::istringstream fields(line);
    std::string kind, sign, cut, added;
    if (fields >> kind >> sign >> cut >> added && kind == "PFX" && added.ends_with('\'')) {
      signs += sign;
    }
  }
  return signs;
}

/// Picks the shortest forms of a word. In some languages a verb has hundreds, of which the long
/// ones have pronouns at their end.
std::vector<std::string> CommonForms(std::string_view line) {
  constexpr std::size_t kMostForms = 60;
  std::vector<std::string> forms = SplitString(line, ' ');
  if (forms.size() > kMostForms) {
    std::ranges::stable_sort(forms, {}, &std::string::size);
    forms.resize(kMostForms);
  }
  return forms;
}

}  // namespace

std::vector<std::string> ReadMasterWords(const DictionaryNames& names, std::stop_token stop) {
  const auto run = [&](const char* command, const char* what, const std::string& input,
                       const std::function<void(std::string_view)>& use) {
    return RunAspell(
        {"--encoding=utf-8", "--lang=" + names.language, "--master=" + names.dictionary,
         "--dict-dir=" + names.dictionary_folder, "--data-dir=" + names.data_folder, command, what},
        input, stop, use);
  };
  std::vector<std::string> words;
  const auto add = [&](std::string_view utf8) {
    std::string word = Utf8ToNarrow(utf8);
    if (!word.empty() && NarrowToUtf8(word) == utf8) words.push_back(std::move(word));
  };
  // Some dictionaries hold stems with flags for their endings ("walk/DGS"), which have to be
  // expanded into words.
  const std::string elisions = FindElisions(names);
  std::string stems;
  bool is_complete = run("dump", "master", "", [&](std::string_view line) {
    const std::size_t slash = line.find('/');
    if (slash == npos) return add(line);
    stems += line.substr(0, slash + 1);
    for (const char sign : line.substr(slash + 1)) {
      if (!IsOneOf(sign, elisions)) stems += sign;
    }
    stems += '\n';
  });
  if (!stems.empty()) {
    is_complete &= run("expand", "1", stems, [&](std::string_view line) {
      for (const std::string& form : CommonForms(line)) add(form);
    });
  }
  if (!is_complete && !stop.stop_requested()) {
    WriteLog("The list of the words in the spelling dictionary isn't complete.");
  }
  return words;
}

}  // namespace quorvex
