#include "windows/frame/program_host.h"

#include <QProcess>
#include <chrono>

#include "settings/keys/macro_names.h"
#include "windows/frame/command_router.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/services/auto_block_display.h"
#include "windows/frame/services/macro_player.h"
#include "windows/frame/services/script_sender.h"
#include "windows/frame/services/session_audio.h"
#include "windows/frame/services/speaker_editor.h"
#include "windows/frame/services/stroke_entry.h"
#include "windows/frame/services/written_text_listener.h"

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
  // A posted macro would be overtaken by the keys of the next stroke.
  auto* player = FindService<MacroPlayer>();
  if (player && IsMacroCommand(command)) {
    emit StrokePressesKeys();
    return player->RunMacroCommand(command);
  }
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

/// Steno machines are no keyboards: to the system the user seems to be away.
void ProgramHost::KeepAwake() {
  constexpr std::chrono::seconds kOften{50};
  const auto now = std::chrono::steady_clock::now();
  if (now < awake_until_) return;
  awake_until_ = now + kOften;
  QProcess process;
  process.setProgram("xdg-screensaver");
  process.setArguments({"reset"});
  process.setStandardOutputFile(QProcess::nullDevice());
  process.setStandardErrorFile(QProcess::nullDevice());
  process.startDetached();
}

void ProgramHost::EditSpeakers(CEngDoc& document) {
  if (auto* editor = FindService<SpeakerEditor>()) editor->EditSpeakers(document);
}

}  // namespace quorvex
