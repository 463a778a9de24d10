#include "settings/keys/played_keys.h"

#include <algorithm>
#include <map>
#include <optional>

#include "command_ids.h"
#include "core/prompts.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "settings/keys/assignable_commands.h"
#include "string_ids/core.h"

namespace quorvex {
namespace {

using Kind = PlayedKey::Kind;

PlayedKey KeyWith(std::uint16_t key, int flags) {
  constexpr int kModifiers = Accelerator::kShift | Accelerator::kCtrl | Accelerator::kAlt;
  return {Kind::kKey, key, static_cast<std::uint8_t>(flags & kModifiers)};
}

PlayedKey KeyOfCommand(std::uint16_t command, const std::vector<Accelerator>& keys) {
  // Another program would take the key, and closed testimony would go on to the parties.
  if (command == cmd::kEditToggles) return {Kind::kCommand, command};
  const auto entry = std::ranges::find_if(keys, [&](const Accelerator& each) {
    return each.command == command && (each.flags & Accelerator::kVirtualKey) != 0;
  });
  return entry == keys.end() ? PlayedKey{Kind::kCommand, command}
                             : KeyWith(entry->key, entry->flags);
}

/// The texts that the user types for the variables of a macro, each asked for once. The prompts
/// stand in the macro's name; when there are too few, the last one serves for the rest.
class Variables {
 public:
  explicit Variables(std::string_view name) : prompts_(SplitString(name, '|')) {
    prompts_.erase(prompts_.begin());
  }

  std::optional<std::string> Get(int command) {
    if (const auto known = texts_.find(command); known != texts_.end()) return known->second;
    const std::string prompt =
        prompts_.empty() ? "" : prompts_[std::min(texts_.size(), prompts_.size() - 1)];
    std::string text;
    if (!AskForText(prompt.empty() ? str::kEnterText : 0, text, prompt)) return std::nullopt;
    return texts_[command] = text;
  }

 private:
  std::vector<std::string> prompts_;
  std::map<int, std::string> texts_;
};

bool IsVariable(const MacroKey& key) {
  return (key.flags & MacroKey::kCommand) != 0 && IsMacroVariable(key.key);
}

}  // namespace

PlayedKeys TextToKeyStrokes(std::u16string_view text) {
  PlayedKeys keys;
  char16_t before = 0;
  for (const char16_t character : text) {
    // Backspace, Tab and Enter have the same codes as characters and as virtual keys.
    if (character == u'\b' || character == u'\t' || character == u'\r') {
      keys.push_back({Kind::kKey, character});
    } else if (character == u'\n' && before != u'\r') {
      keys.push_back({Kind::kKey, u'\r'});
    } else if (character >= u' ') {
      keys.push_back({Kind::kCharacter, character});
    }
    before = character;
  }
  return keys;
}

bool HasVariables(const CMacro& macro) { return std::ranges::any_of(macro.keys, IsVariable); }

PlayedKeys KeysOfMacro(const CMacro& macro, const std::vector<Accelerator>& standard_keys) {
  Variables variables(macro.name);
  PlayedKeys keys;
  for (const MacroKey& key : macro.keys) {
    if (IsVariable(key)) {
      const std::optional<std::string> text = variables.Get(key.key);
      if (!text) return {};
      std::ranges::copy(TextToKeyStrokes(StdStringToWString(*text)), std::back_inserter(keys));
    } else if (key.flags & MacroKey::kCommand) {
      keys.push_back(KeyOfCommand(key.key, standard_keys));
    } else if (key.flags & kCharacterKeystroke) {
      keys.push_back({Kind::kCharacter, ByteToWide(static_cast<unsigned char>(key.key))});
    } else if (key.key != 0) {
      keys.push_back(KeyWith(key.key, key.flags));
    }
  }
  return keys;
}

}  // namespace quorvex
