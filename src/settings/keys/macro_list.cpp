#include "settings/keys/macro_list.h"

#include <algorithm>
#include <map>
#include <set>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "settings/keys/macro_names.h"
#include "settings/keys/standard_keys.h"
#include "settings/user_settings.h"
#include "string_ids/core.h"

namespace quorvex {
namespace {

bool IsMacroLine(std::string_view line) {
  constexpr std::size_t kSlashes = 3;
  return CountChar(line, '/') == kSlashes && line.front() != '/' &&
         std::ranges::none_of(line, [](unsigned char byte) { return byte < ' '; });
}

/// Asks whether a macro of the same name is to get the keystrokes of `read`. True when one did.
bool OverwriteNamesake(const CMacro& read, std::vector<CMacro>& macros) {
  return std::ranges::any_of(macros, [&](CMacro& macro) {
    if (macro.name != read.name) return false;
    if (ShowAlert(str::kOverwriteFile, Buttons::kYesNo, '"' + read.name + '"') != Answer::kYes) {
      return false;
    }
    macro.keys = read.keys;
    return true;
  });
}

}  // namespace

bool AddWithNewCommand(std::vector<CMacro>& macros, CMacro macro) {
  std::set<int> used;
  for (const CMacro& each : macros) used.insert(std::max(each.command, CMacro::kFirstCommand));
  macro.command = CMacro::kFirstCommand;
  while (used.contains(macro.command)) ++macro.command;
  if (macro.command > CMacro::kLastCommand) return false;
  macros.push_back(std::move(macro));
  return true;
}

void DeleteMacros(KeyboardSettings& keyboard, std::vector<std::size_t> places) {
  std::ranges::sort(places, std::greater());
  for (const std::size_t place : places) {
    const int command = keyboard.macros.at(place).command;
    keyboard.macros.erase(keyboard.macros.begin() + static_cast<std::ptrdiff_t>(place));
    if (!IsMacroCommand(command)) continue;
    if (std::ranges::count(keyboard.macros, command, &CMacro::command) > 0) continue;
    for (auto* table : {&keyboard.standard_keys, &keyboard.letter_keys}) {
      std::erase_if(*table, [&](const Accelerator& entry) { return entry.command == command; });
    }
  }
}

void MergeKeyboard(const KeyboardSettings& other, KeyboardSettings& keyboard) {
  std::map<int, int> commands;  // from the other user's command ids to ours
  for (const CMacro& macro : other.macros) {
    const auto namesake = std::ranges::find(keyboard.macros, macro.name, &CMacro::name);
    if (namesake != keyboard.macros.end()) {
      namesake->keys = macro.keys;
      commands[macro.command] = namesake->command;
    } else if (AddWithNewCommand(keyboard.macros, macro)) {
      commands[macro.command] = keyboard.macros.back().command;
    }
  }
  const auto add = [&](KeyTable of, const std::vector<Accelerator>& shortcuts,
                       std::vector<Accelerator>& table) {
    const std::vector<Accelerator> usual = StandardKeys(of);
    for (Accelerator entry : shortcuts) {
      if (std::ranges::find(usual, entry) != usual.end()) continue;
      if (IsMacroCommand(entry.command)) {
        const auto command = commands.find(entry.command);
        if (command == commands.end()) continue;
        entry.command = static_cast<std::uint16_t>(command->second);
      }
      std::erase_if(table, [&](const Accelerator& old) { return old.SameKeys(entry); });
      table.push_back(entry);
    }
  };
  add(KeyTable::kStandard, other.standard_keys, keyboard.standard_keys);
  add(KeyTable::kLetterkeys, other.letter_keys, keyboard.letter_keys);
}

void SortMacros(std::vector<CMacro>& macros) {
  std::ranges::stable_sort(macros, {}, [](const CMacro& macro) { return ToUpperCase(macro.name); });
}

Result ExportMacros(const std::vector<CMacro>& macros, const std::filesystem::path& file) {
  std::string text;
  for (const CMacro& macro : macros) text += macro.ToText() + "\r\n";
  return ReplaceFile(file, text);
}

Result ImportMacros(const std::filesystem::path& file, std::vector<CMacro>& macros) {
  std::string text;
  if (Result result = ReadWholeFile(file, text); !result) return result;
  bool holds_macros = false;
  for (std::string& line : SplitString(text, '\n')) {
    if (line.ends_with('\r')) line.pop_back();
    if (!IsMacroLine(line)) continue;
    holds_macros = true;
    const CMacro read = CMacro::FromText(line);
    if (!OverwriteNamesake(read, macros) && !AddWithNewCommand(macros, read)) {
      return Result::Failure("There is no room for more macros.");
    }
  }
  return holds_macros ? Result::Ok() : Result::Failure(PathText(file) + " holds no macros.");
}

}  // namespace quorvex
