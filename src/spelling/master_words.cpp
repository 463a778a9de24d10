#include "spelling/master_words.h"

#include <algorithm>
#include <cstdio>
#include <memory>

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include "core/log.h"
#include "core/text/code_page.h"

extern char** environ;

namespace quorvex {
namespace {

using TempFile = std::unique_ptr<std::FILE, int (*)(std::FILE*)>;

TempFile MakeTempFile() { return {std::tmpfile(), std::fclose}; }

std::string ReadFromStart(std::FILE* file) {
  std::string content;
  std::rewind(file);
  char buffer[65536];
  while (const std::size_t count = std::fread(buffer, 1, sizeof buffer, file)) {
    content.append(buffer, count);
  }
  return content;
}

/// Runs the library's program. Files in place of pipes: neither side has to wait for the other.
std::string RunAspell(std::vector<std::string> arguments, const std::string& input) {
  const TempFile in = MakeTempFile();
  const TempFile out = MakeTempFile();
  if (!in || !out || std::fwrite(input.data(), 1, input.size(), in.get()) != input.size())
    return {};
  std::fflush(in.get());
  std::rewind(in.get());

  posix_spawn_file_actions_t actions;
  posix_spawn_file_actions_init(&actions);
  posix_spawn_file_actions_adddup2(&actions, fileno(in.get()), STDIN_FILENO);
  posix_spawn_file_actions_adddup2(&actions, fileno(out.get()), STDOUT_FILENO);
  posix_spawn_file_actions_addopen(&actions, STDERR_FILENO, "/dev/null", O_WRONLY, 0);
  arguments.insert(arguments.begin(), "aspell");
  std::vector<char*> argv;
  for (std::string& argument : arguments) argv.push_back(argument.data());
  argv.push_back(nullptr);
  pid_t child = 0;
  const int error = posix_spawnp(&child, "aspell", &actions, nullptr, argv.data(), environ);
  posix_spawn_file_actions_destroy(&actions);
  int status = 0;
  if (error != 0 || waitpid(child, &status, 0) != child || status != 0) return {};
  return ReadFromStart(out.get());
}

}  // namespace

std::vector<std::string> ReadMasterWords(const DictionaryNames& names) {
  const std::vector<std::string> settings = {
      "--encoding=utf-8", "--lang=" + names.language, "--master=" + names.dictionary,
      "--dict-dir=" + names.dictionary_folder, "--data-dir=" + names.data_folder};
  const auto run = [&](std::initializer_list<std::string> command, const std::string& input) {
    std::vector<std::string> arguments = settings;
    arguments.insert(arguments.end(), command);
    return RunAspell(arguments, input);
  };
  std::string text = run({"dump", "master"}, "");
  // Some dictionaries hold stems with marks for their endings.
  if (text.find('/') != std::string::npos) text = run({"expand"}, text);
  if (text.empty()) WriteLog("No list of the words in the spelling dictionary.");

  std::vector<std::string> words;
  for (std::size_t start = 0; start < text.size();) {
    const std::size_t end = std::min(text.find_first_of(" \n", start), text.size());
    const std::string utf8 = text.substr(start, end - start);
    std::string word = Utf8ToNarrow(utf8);
    if (!word.empty() && NarrowToUtf8(word) == utf8) words.push_back(std::move(word));
    start = end + 1;
  }
  return words;
}

}  // namespace quorvex
