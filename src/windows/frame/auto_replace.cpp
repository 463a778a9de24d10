#include "windows/frame/auto_replace.h"

#include "settings/keys/auto_replacements.h"
#include "settings/keys/macro_names.h"
#include "settings/user_set.h"
#include "windows/frame/services/macro_player.h"

namespace quorvex {

bool AutoReplaceWord(std::u16string& word) {
  auto found = FindAutoReplacement(GetUserSet().List(SettingsList::kAutoReplace), word);
  if (!found) return false;
  word = std::move(found->word);
  RunInlineMacros(found->macros);
  return true;
}

void RunInlineMacros(std::string_view text) {
  auto* player = FindService<MacroPlayer>();
  if (player == nullptr) return;
  for (const InlineMacro& piece : SplitInlineMacros(text)) {
    player->TypeKeys(piece.text_before);
    player->RunMacro(piece.name);
  }
}

}  // namespace quorvex
