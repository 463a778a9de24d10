#include "windows/frame/program_host.h"

#include <QApplication>
#include <chrono>
#include <string>
#include <thread>

#include <fcntl.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include "command_ids.h"
#include "settings/keys/macro_names.h"
#include "windows/frame/child_frame.h"
#include "windows/frame/command_router.h"
#include "windows/frame/key_router.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/services/auto_block_display.h"
#include "windows/frame/services/macro_player.h"
#include "windows/frame/services/script_sender.h"
#include "windows/frame/services/session_audio.h"
#include "windows/frame/services/speaker_editor.h"
#include "windows/frame/services/stroke_entry.h"
#include "windows/frame/services/written_text_listener.h"
#include "windows/kit/window_prompts.h"

namespace quorvex {

ProgramHost::ProgramHost(const CUserSet& user) : outputs_(user) {}

ProgramHost::~ProgramHost() = default;

CDixDoc* ProgramHost::main_dictionary() { return GetMainDictionary(); }
SessionRecorder* ProgramHost::recorder() { return FindService<SessionRecorder>(); }
ReplayControl* ProgramHost::replay() { return FindService<ReplayControl>(); }
SpeechInput* ProgramHost::speech() { return FindService<SpeechInput>(); }

std::int32_t ProgramHost::GetAudioTime() {
  auto* audio = FindService<SessionAudio>();
  return audio ? audio->GetAudioTime() : 0;
}

void ProgramHost::OnCharacterWritten(char character, int following) {
  if (auto* listener = FindService<WrittenTextListener>()) {
    listener->OnCharacterWritten(character, following);
  }
}

void ProgramHost::RunCommand(int command) {
  // Macros run at once and aren't posted: otherwise the keys of the next stroke would come before
  // them.
  auto* player = FindService<MacroPlayer>();
  if (player && IsMacroCommand(command)) {
    emit StrokePressesKeys();
    return player->RunMacroCommand(command);
  }
  emit StrokeRunsCommand();
  auto* script = FindService<ScriptSender>();
  if (script && command == cmd::kSendScript) return script->SendUnasked();
  if (CMainFrame* frame = GetMainFrame()) frame->router().Post(command);
}

void ProgramHost::RunMacro(std::string_view name) {
  emit StrokePressesKeys();
  if (auto* player = FindService<MacroPlayer>()) player->RunMacro(name);
}

void ProgramHost::TypeKeys(std::string_view keys) {
  emit StrokePressesKeys();
  if (auto* player = FindService<MacroPlayer>()) player->TypeKeys(keys);
}

bool ProgramHost::TypesIntoTranscript() const {
  CMainFrame* const frame = GetMainFrame();
  const ChildFrame* window = frame ? frame->windows().active() : nullptr;
  const QWidget* focus = QApplication::activePopupWidget() ? nullptr : QApplication::focusWidget();
  return window && window->transcript() && focus && window->isAncestorOf(focus) &&
         !IsTextField(*focus);
}

bool ProgramHost::IsPlayingKeys() const { return PumpRest::IsOn(); }

void ProgramHost::PlaySoundFile(const std::filesystem::path& file) {
  if (auto* audio = FindService<SessionAudio>()) audio->PlaySoundFile(file);
}

void ProgramHost::SendScriptItem(const CDocHandle* at) {
  if (auto* script = FindService<ScriptSender>()) script->SendScriptItem(at);
}

std::optional<StenoOutline> ProgramHost::AskForStrokes(StrokesWanted wanted) {
  auto* entry = FindService<StrokeEntry>();
  return entry ? entry->AskForStrokes(wanted) : std::nullopt;
}

void ProgramHost::ShowAutoBlocks(std::string_view lines) {
  if (auto* display = FindService<AutoBlockDisplay>()) display->ShowAutoBlocks(lines);
}

/// Keeps the screen from turning off: writing on a steno machine isn't input to the system, which
/// would think that the user is away.
void ProgramHost::KeepAwake() {
  constexpr std::chrono::seconds kOften{50};
  const auto now = std::chrono::steady_clock::now();
  if (now < awake_until_) return;
  awake_until_ = now + kOften;
  // Another thread starts the program, because this happens during a stroke, which must not wait
  // for a busy system. It doesn't use QProcess, which forks: for a while after that, writing to
  // memory is slow, and a long job has much of it.
  std::thread([] {
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    for (const int stream : {STDIN_FILENO, STDOUT_FILENO, STDERR_FILENO}) {
      posix_spawn_file_actions_addopen(&actions, stream, "/dev/null", O_RDWR, 0);
    }
    posix_spawn_file_actions_addclosefrom_np(&actions, STDERR_FILENO + 1);
    std::string program = "xdg-screensaver";
    std::string order = "reset";
    char* const arguments[] = {program.data(), order.data(), nullptr};
    pid_t process = 0;
    const int error =
        posix_spawnp(&process, program.c_str(), &actions, nullptr, arguments, environ);
    posix_spawn_file_actions_destroy(&actions);
    if (error == 0) waitpid(process, nullptr, 0);
  }).detach();
}

void ProgramHost::EditSpeakers(CEngDoc& document) {
  if (auto* editor = FindService<SpeakerEditor>()) editor->EditSpeakers(document);
}

}  // namespace quorvex
