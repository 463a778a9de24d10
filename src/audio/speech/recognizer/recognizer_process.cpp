#include "audio/speech/recognizer/recognizer_process.h"

#include <cerrno>
#include <csignal>
#include <cstring>
#include <optional>
#include <utility>

#include <spawn.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

#include "audio/speech/recognizer/packing.h"
#include "audio/speech/recognizer/sphinx_recognizer.h"
#include "core/log.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

/// The first byte of a request.
enum Request : char { kLoad, kDictationMode, kBegin, kHear, kEnd, kKnows, kLearn };

/// A process that is silent for so long counts as ended.
constexpr timeval kPatience{.tv_sec = 60, .tv_usec = 0};
constexpr std::uint32_t kLongestMessage = 1 << 28;

fs::path recognizer_program;

// Messages ----------------------------------------------------------------------------------------

bool SendMessage(int socket, const std::string& message) {
  const std::string whole = PackNumber(std::ssize(message)) + message;
  for (std::string_view rest = whole; !rest.empty();) {
    const ssize_t sent = send(socket, rest.data(), rest.size(), MSG_NOSIGNAL);
    if (sent < 0 && errno != EINTR) return false;
    if (sent > 0) rest.remove_prefix(sent);
  }
  return true;
}

std::optional<std::string> ReceiveBytes(int socket, std::size_t size) {
  std::string bytes(size, '\0');
  for (std::size_t done = 0; done < size;) {
    const ssize_t count = recv(socket, bytes.data() + done, size - done, 0);
    if (count == 0 || (count < 0 && errno != EINTR)) return {};
    if (count > 0) done += count;
  }
  return bytes;
}

std::optional<std::string> ReceiveMessage(int socket) {
  const std::optional<std::string> head = ReceiveBytes(socket, kPackedNumberSize);
  if (!head) return {};
  const auto size = static_cast<std::uint32_t>(Unpacker(*head).Number());
  return size <= kLongestMessage ? ReceiveBytes(socket, size) : std::nullopt;
}

Utterance UtteranceOf(std::string_view message) {
  Unpacker from(message);
  return UnpackUtterance(from);
}

// The recogniser's side ---------------------------------------------------------------------------

std::string CarryOut(Recognizer& recognizer, char request, std::string_view bytes) {
  switch (request) {
    case kLoad: {
      Unpacker from(bytes);
      SetCodePage(static_cast<CodePage>(from.Number()));
      return recognizer.Load(from.Number() != 0).reason();
    }
    case kDictationMode:
      recognizer.UseDictationMode();
      return {};
    case kBegin:
      recognizer.BeginUtterance();
      return {};
    case kHear: {
      std::vector<std::int16_t> sound(bytes.size() / sizeof(std::int16_t));
      std::memcpy(sound.data(), bytes.data(), std::span(sound).size_bytes());
      return PackUtterance({.words = recognizer.Hear(sound)});
    }
    case kEnd:
      return PackUtterance(recognizer.EndUtterance());
    case kKnows:
      return PackNumber(recognizer.Knows(std::string(bytes)));
    case kLearn:
      return PackNumber(recognizer.Learn(SplitString(bytes, '\n')));
  }
  return {};
}

// The program's side ------------------------------------------------------------------------------

class Process {
 public:
  explicit Process(std::string model_folder) {
    int ends[2];
    if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, ends) != 0) return;
    socket_ = ends[0];
    for (const int way : {SO_RCVTIMEO, SO_SNDTIMEO}) {
      setsockopt(socket_, SOL_SOCKET, way, &kPatience, sizeof kPatience);
    }
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_adddup2(&actions, ends[1], STDIN_FILENO);
    std::string name = "quorvex", option = kRecognizerOption;
    char* const arguments[] = {name.data(), option.data(), model_folder.data(), nullptr};
    if (posix_spawn(&id_, recognizer_program.c_str(), &actions, nullptr, arguments, environ) != 0) {
      id_ = 0;
    }
    posix_spawn_file_actions_destroy(&actions);
    close(ends[1]);
  }
  /// Kills the process, which has nothing to save.
  ~Process() {
    if (socket_ >= 0) close(socket_);
    if (id_ != 0 && kill(id_, SIGKILL) == 0) waitpid(id_, nullptr, 0);
  }
  Process(const Process&) = delete;
  Process& operator=(const Process&) = delete;

  std::optional<std::string> Ask(Request request, const std::string& bytes = {}) {
    if (!SendMessage(socket_, static_cast<char>(request) + bytes)) return {};
    return ReceiveMessage(socket_);
  }

 private:
  int socket_ = -1;
  pid_t id_ = 0;
};

class RecognizerProcess final : public Recognizer {
 public:
  explicit RecognizerProcess(fs::path folder) : folder_(std::move(folder)) {}

  Result Load(bool formats_numbers) override {
    if (process_) return Result::Ok();  // it was loaded after the user had stopped waiting
    formats_numbers_ = formats_numbers;
    process_.emplace(folder_.string());
    const std::string reason =
        process_
            ->Ask(kLoad, PackNumber(static_cast<int>(GetCodePage())) + PackNumber(formats_numbers))
            .value_or("The speech model is damaged. Install the package pocketsphinx-en-us again.");
    if (reason.empty()) return Result::Ok();
    process_.reset();
    return Result::Failure(reason);
  }

  void UseDictationMode() override {
    dictation_mode_ = true;
    Ask(kDictationMode);
  }

  void BeginUtterance() override {
    has_failed_ = false;
    words_.clear();
    Ask(kBegin);
    heard_.emplace();
  }

  std::vector<HeardWord> Hear(std::span<const std::int16_t> sound) override {
    const std::string bytes(reinterpret_cast<const char*>(sound.data()), sound.size_bytes());
    if (const auto answer = Ask(kHear, bytes)) words_ = UtteranceOf(*answer).words;
    *heard_ += bytes;
    return words_;
  }

  /// If the process fails now, the words so far stand.
  Utterance EndUtterance() override {
    const std::optional<std::string> answer = Ask(kEnd);
    heard_.reset();
    return answer ? UtteranceOf(*answer) : Utterance{.words = words_};
  }

  bool HasFailed() const override { return has_failed_; }
  bool Knows(const std::string& word) override { return Ask(kKnows, word) == PackNumber(true); }

  bool Learn(const std::vector<std::string>& words) override {
    if (words.empty()) return true;
    const std::optional<std::string> answer = Ask(kLearn, JoinStrings(words, '\n'));
    if (answer) learned_.insert(learned_.end(), words.begin(), words.end());
    return answer == PackNumber(true);
  }

 private:
  /// Asks the process or, when that has ended, a new one. If the new one can't answer either, the
  /// rest of the utterance is given up.
  std::optional<std::string> Ask(Request request, const std::string& bytes = {}) {
    if (has_failed_ && heard_) return {};
    std::optional<std::string> answer = process_ ? process_->Ask(request, bytes) : std::nullopt;
    if (!answer && Restart()) answer = process_->Ask(request, bytes);
    has_failed_ = !answer;
    if (has_failed_) process_.reset();
    return answer;
  }

  bool Restart() {
    WriteLog("Speech: The recogniser has ended, and is started again");
    process_.reset();
    if (!Load(formats_numbers_)) return false;
    if (dictation_mode_ && !process_->Ask(kDictationMode)) return false;
    if (!learned_.empty() && !process_->Ask(kLearn, JoinStrings(learned_, '\n'))) return false;
    if (!heard_) return true;
    return process_->Ask(kBegin) && (heard_->empty() || process_->Ask(kHear, *heard_));
  }

  const fs::path folder_;
  std::optional<Process> process_;
  bool has_failed_ = false;
  std::vector<HeardWord> words_;

  // What a new process has to be told.
  bool formats_numbers_ = true;
  bool dictation_mode_ = false;
  std::vector<std::string> learned_;
  std::optional<std::string> heard_;  ///< the sound of the utterance; nothing between two
};

}  // namespace

void ServeRecognizer(const fs::path& model_folder) {
  // When the desktop ends, the program still needs the last words. It ends this process itself.
  for (const int signal : {SIGHUP, SIGINT, SIGTERM}) std::signal(signal, SIG_IGN);
  prctl(PR_SET_PDEATHSIG, SIGKILL);
  const std::unique_ptr<Recognizer> recognizer = MakeSphinxRecognizer(model_folder);
  for (std::optional<std::string> message;
       (message = ReceiveMessage(STDIN_FILENO)) && !message->empty();) {
    SendMessage(STDIN_FILENO, CarryOut(*recognizer, message->front(), message->substr(1)));
  }
}

void SetRecognizerProgram(fs::path program) { recognizer_program = std::move(program); }

std::unique_ptr<Recognizer> MakeRecognizerProcess(fs::path model_folder) {
  if (recognizer_program.empty()) return MakeSphinxRecognizer(std::move(model_folder));
  return std::make_unique<RecognizerProcess>(std::move(model_folder));
}

}  // namespace quorvex
