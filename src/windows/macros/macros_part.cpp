#include "windows/macros/macros_part.h"

#include "command_ids.h"
#include "settings/keys/macro_names.h"
#include "settings/user_set.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/services/dictionary_links.h"
#include "windows/frame/services/settings_dialogs.h"
#include "windows/macros/key_def_dialog.h"
#include "windows/macros/macro_edit_dialog.h"
#include "windows/macros/macro_list_dialog.h"
#include "windows/macros/playback/macro_batch.h"
#include "windows/macros/playback/user_macros.h"

namespace quorvex {
namespace {

void AddMacroCommands(CommandTable& commands, UserMacros& macros) {
  commands.OnRange(CMacro::kFirstCommand, CMacro::kLastCommand,
                   [&macros](int command) { macros.RunMacroCommand(command); });
  for (int command = cmd::kMacro1; command <= cmd::kMacro15; ++command) {
    const std::string name = "Macro" + std::to_string(command - cmd::kMacro1 + 1);
    commands.On(command, [&macros, name] { macros.RunMacro(name); }).WhyNot([name] {
      if (FindMacroByName(GetUserSet().settings.keyboard.macros, name)) return QString();
      return CMainFrame::tr("There is no macro named \"%1\".").arg(ToQt(name));
    });
  }
}

}  // namespace

void AddMacrosPart(CMainFrame& frame) {
  Services& services = frame.services();
  auto& playback = services.Keep<KeyPlayback>(frame, OpenKeySink());
  auto& macros = services.Keep<UserMacros>(playback);
  services.Offer<MacroPlayer>(macros);
  services.Offer<MacroBatch>(services.Keep<MacroBatch>(frame, playback, macros));
  AddMacroCommands(frame.commands(), macros);

  GetDictionaryLinks(services).edit_macro = [](QWidget* parent, CMacro& macro) {
    CMacroEditDlg editor(macro, parent);
    if (!RunDialog(editor)) return false;
    macro = editor.macro;
    return true;
  };

  SettingsDialogs& dialogs = GetSettingsDialogs(services);
  dialogs.keyboard = [](QWidget* parent) { RunDialog(CKeyDefDlg(parent)); };
  dialogs.macros = [](QWidget* parent) {
    CMacroListDlg list(parent);
    RunDialog(list);
    return list.has_started_batch();
  };
}

}  // namespace quorvex
