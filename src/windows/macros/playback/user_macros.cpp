#include "windows/macros/playback/user_macros.h"

#include <QApplication>

#include "core/text/code_page.h"
#include "settings/keys/macro_names.h"
#include "settings/user_set.h"
#include "windows/frame/auto_replace.h"
#include "windows/frame/main_frame.h"
#include "windows/macros/macro_group_dialog.h"

namespace quorvex {
namespace {

/// The keys that a macro plays. Macro and key table are copied, since the settings may change while
/// a macro asks the user something.
PlayedKeys KeysOf(const CMacro macro) {
  return KeysOfMacro(macro, std::vector(GetUserSet().settings.keyboard.standard_keys));
}

PlayedKeys KeysOfChosenMember(const MacroGroup& group) {
  QWidget* const front = QApplication::activeModalWidget();
  CMacroGroupDlg chooser(group, front ? front : GetMainFrame());
  const CMacro* chosen =
      RunDialog(chooser) ? GetUserSet().FindMacroByCommand(chooser.command()) : nullptr;
  return chosen ? KeysOf(*chosen) : PlayedKeys();
}

}  // namespace

void UserMacros::RunMacro(std::string_view name) {
  if (const CMacro* macro = FindMacroByName(GetUserSet().settings.keyboard.macros, name)) {
    RunMacroCommand(macro->command);
  }
}

void UserMacros::RunMacroCommand(int command) {
  const CMacro* macro = GetUserSet().FindMacroByCommand(command);
  if (macro == nullptr) return;
  if (!IsInGroup(*macro)) return Play(*macro, KeyPlayback::Target::kWhoHasKeyboard);
  playback_.AskAndPlay([group = GroupOf(*macro, GetUserSet().settings.keyboard.macros)] {
    return KeysOfChosenMember(group);
  });
}

void UserMacros::TypeKeys(std::string_view keys) {
  playback_.PlayKeys(TextToKeyStrokes(StdStringToWString(keys)));
}

void UserMacros::PressKey(const PlayedKey& key) { playback_.PlayKeys({key}); }

void UserMacros::PlayElsewhere(std::string_view macro, std::u16string_view keys) {
  constexpr auto kTarget = KeyPlayback::Target::kNeverThisProgram;
  if (QApplication::activeWindow()) return;
  const CMacro* found =
      macro.empty() ? nullptr : FindMacroByName(GetUserSet().settings.keyboard.macros, macro);
  if (found) Play(*found, kTarget);
  playback_.PlayKeys(TextToKeyStrokes(keys), kTarget);
}

void UserMacros::Play(const CMacro& macro, KeyPlayback::Target target) {
  if (HasVariables(macro)) return playback_.AskAndPlay([macro] { return KeysOf(macro); }, target);
  playback_.PlayKeys(KeysOf(macro), target);
}

std::optional<std::u16string> UserMacros::FindMacroText(std::u16string_view name) {
  std::u16string word(name);
  return AutoReplaceWord(word) ? std::optional(word) : std::nullopt;
}

}  // namespace quorvex
