#include "settings/files/settings_table.h"

#include <random>
#include <set>

#include <gmock/gmock.h>

#include "core/text/strings.h"

namespace quorvex {
namespace {

using testing::ElementsAre;
using testing::IsEmpty;

std::string WholeText(const UserSettings& settings) {
  SettingsFile file;
  file.Update(WriteSettings(settings, PartSet::All()));
  return file.ToText();
}

UserSettings ReadWhole(std::string_view text) {
  auto file = SettingsFile::Parse(text);
  UserSettings settings;
  ReadSettings(file, PartSet::All(), Reading::kWholeUser, settings);
  return settings;
}

/// A value for this key that isn't the default and that a user could have.
std::string OtherValue(const std::string& key, const std::string& value) {
  static const std::map<std::string, std::string> special = {
      {"WriterLanguage", "1"},
      {"DigitRules0", "-1"},
      {"CharacterSpacing", "-3"},
      {"SpeakerPad", "{: }"},
      {"DragKeys", "STP-LT"},
      {"DropKeys", "K-B"},
      {"UntranBorders", "[]"},
      {"DecimalSymbol", ","},
      {"MagSymbol", ".,h"},
      {"Alerts", "5011/5093"},
      {"BlankPrintLine", "- -"},
      {"FooterText", "One\\Two"},
      {"SQByTemplate", "BY {M |"},
      {"QSByTemplate", "By {C: |"},
      {"Password", "pbkdf2$1$2$3"},
      {"EBody",
       "Hello\x7F"
       "Bye"},
      {"LinesToPrint", "1-25"},
      {"StartStroke", "0"},
      {"PageNumberFormat", "{P}"},
  };
  if (const auto found = special.find(key); found != special.end()) return found->second;
  if (key.ends_with("Stroke")) return "SKWR-/-FPL";
  if (key.starts_with("Total") || key.starts_with("TaskHas") || key.starts_with("Load") ||
      key == "NumDix" || key == "Dialogs" || key == "SpGroups") {
    return value;
  }
  const bool is_number = !value.empty() && value.find_first_not_of("-0123456789") == value.npos;
  if (value == "1") return "0";
  if (is_number) return IntToString(StringToInt(value) + 1);
  if (value.find('/') != value.npos && value.find('=') == value.npos) {
    return value.back() == '0' ? value.substr(0, value.size() - 1) + '5' : value;
  }
  return value.empty() ? "text \xE9" : value + "x";
}

/// The settings of a user who has an entry in every list and has changed every value.
std::string EveryKeyChanged() {
  auto user = DefaultSettings();
  user.document.time_keeper_pghs = {1, 2};
  OutputSettings output;
  output.ReadText(
      "4,2,7,9600,a\x7F"
      "b,0,1,0,1,1,1,2,3,4,5,6,7,8,9,10,11,12,13,1,0,1,1,3,1,2,7,2,CC2,,0,3,0,14,1,1");
  user.translation.outputs = {output};
  user.edit.speakers[2] = SpeakerEntry::FromText("MR. LEE\xB2 JR,LEE,1,255,\xB2,10,20");
  user.edit.speaker_groups = {"Plaintiff"};
  user.edit.folder_sort["/jobs"] = {2, false};
  user.keyboard.macros = {CMacro::FromText("Speaker A/10003/0/0841")};
  user.keyboard.letter_keys = {{Accelerator::kVirtualKey, 65, 33000}};
  user.display.dialogs[196].zoom = 12000;
  user.type_pre_suf = {"i:^ing"};
  for (int list = 0; list < kSettingsListCount; ++list) {
    auto& lines = user.lists[static_cast<SettingsList>(list)];
    if (lines.empty()) lines = {"one=1", "two=2"};
  }
  std::string text;
  for (const auto& line : WriteSettings(user, PartSet::All())) {
    // Lines of lists are left as they are.
    const bool is_list_item = line.value.find('=') != std::string::npos || line.key == "Common" ||
                              line.key == "SpellAux" || line.key.starts_with("ABCommon") ||
                              line.key.starts_with("StandardKey") ||
                              line.key.starts_with("Output") || line.key.starts_with("Speaker");
    text +=
        line.key + '=' + (is_list_item ? line.value : OtherValue(line.key, line.value)) + "\r\n";
  }
  return text;
}

TEST(SettingsTable, EveryKeyHasOneRow) {
  std::set<std::string> keys;
  for (const auto& line : WriteSettings(ReadWhole(EveryKeyChanged()), PartSet::All())) {
    EXPECT_TRUE(keys.insert(line.key).second) << line.key << " is written twice";
  }
  EXPECT_GT(keys.size(), 900);
}

TEST(SettingsTable, EveryKeySurvivesByteForByte) {
  const auto before = SettingsFile::Parse(EveryKeyChanged());
  const auto after = SettingsFile::Parse(WholeText(ReadWhole(before.ToText())));
  ASSERT_EQ(after.lines().size(), before.lines().size());
  for (std::size_t i = 0; i < before.lines().size(); ++i) {
    EXPECT_EQ(after.lines()[i].key, before.lines()[i].key);
    EXPECT_EQ(after.lines()[i].value, before.lines()[i].value) << before.lines()[i].key;
  }
}

TEST(SettingsTable, ReadsDamagedFilesToSomethingThatStays) {
  const auto text = EveryKeyChanged();
  std::mt19937 random(5);
  const auto below = [&](std::size_t limit) { return random() % limit; };
  constexpr std::string_view kBytes = "0-9/=,|\\\xFF\x7F{}\n1";
  for (int round = 0; round < 150; ++round) {
    auto damaged = text;
    for (int i = 0; i < 200; ++i) damaged[below(damaged.size())] = kBytes[below(kBytes.size())];
    damaged.erase(below(damaged.size()), below(3000));
    const auto once = WholeText(ReadWhole(damaged));
    const auto twice = WholeText(ReadWhole(once));
    const auto place = std::mismatch(once.begin(), once.end(), twice.begin(), twice.end()).first;
    const auto at = static_cast<std::size_t>(place - once.begin());
    EXPECT_EQ(at, once.size()) << "round " << round << ": " << once.substr(at - 20, 60);
  }
}

TEST(SettingsTable, MissingValuesFollowTheirRules) {
  const auto settings = ReadWhole(
      "GlobalDix=4\nSpeechVersion=111\nWriterLanguage=7\nTwipsPerUnit=140\nCharacterSpacing=4\n"
      "TotalAscii=3\nAsciiStyle0=Mine/x/1\nAsciiStyle2=\nTotalTasks=0\nNumDix=2\n"
      "User0Dictionary=civil\nUser1Dictionary=.dix\nUseDix1=0\nTotalPghFormats=0\n"
      "Color3=-1\nTotalCurrency=1\nCurrency0=E/euro/euros/^ "
      "E/1.0\nAudioDev=2\nTotalAudioChannels=0");
  EXPECT_EQ(settings.edit.global_destination_of_names, 4);
  EXPECT_TRUE(settings.translation.speech_real_times);
  EXPECT_EQ(settings.translation.delete_stroke, EncodeStenoText(7, "*"));
  EXPECT_EQ(settings.document.page_layout.twips_per_unit, 144);
  EXPECT_EQ(settings.document.page_layout.character_spacing, 0);
  ASSERT_EQ(settings.document.ascii_styles.size(), 2) << "an empty style ends the list";
  EXPECT_EQ(settings.document.ascii_styles[1].name, "All numbered");
  EXPECT_EQ(settings.document.ascii_styles[0].force_left_margin, -1);
  EXPECT_EQ(settings.document.tasks.size(), 7);
  EXPECT_THAT(settings.edit.dictionaries,
              ElementsAre(DictionaryChoice{"civil", true}, DictionaryChoice{"", false}));
  EXPECT_THAT(settings.document.pgh_formats, IsEmpty()) << "a stored 0 is an empty list";
  EXPECT_EQ(settings.display.scheme.color[3], Rgb(0, 192, 0));
  EXPECT_EQ(settings.numbers.currencies.size(), 2);
  EXPECT_EQ(settings.translation.audio_channels, std::vector<AudioChannel>({{"", 2}}));
  EXPECT_EQ(settings.edit.speakers[9].hotkey, "9");
  EXPECT_EQ(settings.numbers.templates[10], "(###)###-####");
  EXPECT_EQ(settings.lists[SettingsList::kEntryFormat],
            DefaultSettings().lists[SettingsList::kEntryFormat]);
}

TEST(SettingsTable, KeepsWhatItDoesNotKnowInItsPlace) {
  const std::string text =
      "; by hand\r\nZoom=150\r\nFromTheFuture=\xE4 b \r\nUserName=Ann Lee\r\n\r\nSlop7=x\r\n";
  auto file = SettingsFile::Parse(text);
  auto settings = DefaultSettings();
  ReadSettings(file, PartSet::All(), Reading::kWholeUser, settings);
  settings.display.scheme.zoom = 120;
  file.Update(WriteSettings(settings, PartSet::All()));

  std::vector<std::string> old_lines;
  for (const auto& line : file.lines()) {
    if (text.find(line.key) != text.npos) old_lines.push_back(line.key + ' ' + line.value);
  }
  EXPECT_THAT(old_lines, testing::IsSupersetOf({"Zoom 120", "FromTheFuture \xE4 b ", "Slop7 x"}));
  const auto place = [&](std::string_view key) { return file.ToText().find(key); };
  EXPECT_LT(place("; by hand"), place("Zoom=120"));
  EXPECT_LT(place("Zoom=120"), place("FromTheFuture"));
  EXPECT_LT(place("FromTheFuture"), place("UserName=Ann Lee"));
  // Writing the same settings into a complete file again must change nothing.
  const auto whole = file.ToText();
  auto again = SettingsFile::Parse(whole);
  ReadSettings(again, PartSet::All(), Reading::kWholeUser, settings);
  again.Update(WriteSettings(settings, PartSet::All()));
  EXPECT_EQ(again.ToText(), whole);
}

TEST(SettingsTable, WhatWasDeletedStaysAway) {
  auto user = DefaultSettings();
  user.document.ascii_styles.erase(user.document.ascii_styles.begin() + 2);
  EXPECT_EQ(ReadWhole(WholeText(user)).document.ascii_styles, user.document.ascii_styles);

  auto& keys = user.keyboard.standard_keys;
  ASSERT_GT(keys.size(), 10);
  const auto deleted = keys[3];
  keys.erase(keys.begin() + 3);
  keys[5].command = 10000;
  const auto loaded = ReadWhole(WholeText(user)).keyboard.standard_keys;
  EXPECT_EQ(loaded, keys);
  // If an old file doesn't list the keys of newer commands, these get their default keys.
  const auto& of_old_file = ReadWhole("TotalStandardKeys=0").keyboard.standard_keys;
  EXPECT_THAT(of_old_file, testing::Contains(deleted));
}

TEST(SettingsTable, PartsCanBeMerged) {
  auto theirs = DefaultSettings();
  theirs.lists[SettingsList::kAutoReplace] = {"b=their b", "c=their c"};
  theirs.translation.auto_brief = true;
  theirs.edit.autobackup = 3;
  SettingsFile portable;
  portable.Update(WriteSettings(theirs, {SettingsPart::kAutorep, SettingsPart::kTranslation}));
  EXPECT_EQ(PartsOf(portable), (PartSet{SettingsPart::kAutorep, SettingsPart::kTranslation}));
  EXPECT_FALSE(portable.Has("UserName"));

  auto mine = DefaultSettings();
  mine.lists[SettingsList::kAutoReplace] = {"a=my a", "b=my b"};
  ReadSettings(portable, {SettingsPart::kAutorep}, Reading::kMerge, mine);
  EXPECT_THAT(mine.lists[SettingsList::kAutoReplace],
              ElementsAre("a=my a", "b=their b", "c=their c"));
  EXPECT_FALSE(mine.translation.auto_brief) << "a part that was not asked for";
  ReadSettings(portable, PartSet::All(), Reading::kReplace, mine);
  EXPECT_THAT(mine.lists[SettingsList::kAutoReplace], ElementsAre("b=their b", "c=their c"));
  EXPECT_TRUE(mine.translation.auto_brief);
  EXPECT_EQ(mine.edit.autobackup, 10) << "a part that the file lacks";
}

}  // namespace
}  // namespace quorvex
