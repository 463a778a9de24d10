#include "windows/frame/program_host.h"

#include <QProcess>
#include <chrono>

#include "windows/frame/command_router.h"

namespace quorvex {

ProgramHost::ProgramHost(const CUserSet& user) : outputs_(user) {}

ProgramHost::~ProgramHost() = default;

CDixDoc* ProgramHost::main_dictionary() {
  return services.main_dictionary ? services.main_dictionary() : nullptr;
}

std::int32_t ProgramHost::GetAudioTime() { return services.audio_time ? services.audio_time() : 0; }

void ProgramHost::OnCharacterWritten(char character, int following) {
  if (services.character_written) services.character_written(character, following);
}

void ProgramHost::RunCommand(int command) {
  if (services.commands) services.commands->Post(command);
}

void ProgramHost::RunMacro(std::string_view name) {
  if (services.run_macro) services.run_macro(name);
}

void ProgramHost::TypeKeys(std::string_view keys) {
  if (services.type_keys) services.type_keys(keys);
}

void ProgramHost::PlaySoundFile(const std::filesystem::path& file) {
  if (services.play_sound_file) services.play_sound_file(file);
}

void ProgramHost::SendScriptItem(const CDocHandle* at) {
  if (services.send_script_item) services.send_script_item(at);
}

std::optional<std::string> ProgramHost::AskForStrokes() {
  return services.ask_for_strokes ? services.ask_for_strokes() : std::nullopt;
}

void ProgramHost::ShowAutoBlocks(std::string_view lines) {
  if (services.show_auto_blocks) services.show_auto_blocks(lines);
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
  if (services.edit_speakers) services.edit_speakers(document);
}

}  // namespace quorvex
