#include <algorithm>
#include <string_view>
#include <utility>

#include "core/resources.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "settings/files/settings_table.h"
#include "settings/keys/standard_keys.h"
#include "settings/user_settings.h"
#include "string_ids/settings.h"

namespace quorvex {

namespace {

/// The text files of the folder resources that new users start with, by name.
constexpr std::pair<std::string_view, std::string_view> kTexts[] = {
#include "default_texts.inc"
};

/// The lists that have a file of their own, with a rule on each line.
constexpr std::pair<std::string_view, SettingsList> kLists[] = {
    {"ab_theory", SettingsList::kABTheory},
    {"common", SettingsList::kABCommon},
    {"common", SettingsList::kCommon},
    {"contraction", SettingsList::kContraction},
    {"entry_format", SettingsList::kEntryFormat},
    {"norm", SettingsList::kNorm},
    {"onestroke", SettingsList::kOnestroke},
    {"phonetic", SettingsList::kPhonetic},
    {"pre_suf", SettingsList::kPreSuf},
    {"quoted", SettingsList::kQuoted},
    {"tran_ardelis", SettingsList::kTranArdelis},
};

/// The rules of the text file `name`: all its lines but empty ones and those that begin with "//".
StringList RulesOf(std::string_view name) {
  StringList rules;
  for (const auto& [text_name, text] : kTexts) {
    if (text_name != name) continue;
    for (auto& line : SplitString(Utf8ToNarrow(text), '\n')) {
      if (!line.empty() && !line.starts_with("//")) rules.push_back(std::move(line));
    }
  }
  return rules;
}

/// The search patterns are strings of the program, where "/" stands for the "\" of a pattern.
StringList PatternsFrom(int first_id, int last_id) {
  StringList patterns;
  for (int id = first_id; id <= last_id; ++id) {
    auto pattern = LoadResString(id);
    std::replace(pattern.begin(), pattern.end(), '/', '\\');
    patterns.push_back(std::move(pattern));
  }
  return patterns;
}

UserSettings WithKeysOf(std::string_view name, UserSettings settings) {
  std::string text;
  for (const auto& line : RulesOf(name)) text += line + '\n';
  auto file = SettingsFile::Parse(text);
  ReadSettings(file, PartSet::All(), Reading::kReplace, settings, UserSettings(settings));
  return settings;
}

UserSettings BuildDefaults() {
  UserSettings settings;
  settings.lists[SettingsList::kStenoRegex] =
      PatternsFrom(str::kStenoSearchAny, str::kStenoSearchCustom);
  settings.lists[SettingsList::kTextRegex] =
      PatternsFrom(str::kTextSearchAny, str::kTextSearchCustom);
  settings.keyboard.letter_keys = StandardKeys(KeyTable::kLetterkeys);
  for (const auto& [name, list] : kLists) {
    settings.lists[list] = RulesOf(name);
    if (IsSorted(list)) SortSettingsLines(settings.lists[list]);
  }
  return WithKeysOf("default", std::move(settings));
}

}  // namespace

const UserSettings& SettingsOfMissingKeys() {
  static const UserSettings settings = BuildDefaults();
  return settings;
}

const UserSettings& DefaultSettings() {
  static const UserSettings settings = WithKeysOf("new_user", SettingsOfMissingKeys());
  return settings;
}

}  // namespace quorvex
