#include <string>

#include <benchmark/benchmark.h>

#include "settings/files/settings_table.h"

namespace quorvex {
namespace {

/// The settings file of a user of many years: 30,000 lines, most of them rules and remembered
/// corrections.
std::string OldUserFile() {
  auto user = DefaultSettings();
  const auto fill = [&](SettingsList list, int count, const std::string& value) {
    auto& lines = user.lists[list];
    for (int i = 0; i < count; ++i) lines.push_back("word" + std::to_string(i) + '=' + value);
    SortSettingsLines(lines);
  };
  fill(SettingsList::kEntryFormat, 8'000, "{/\"word/?TTL}");
  fill(SettingsList::kAutoReplace, 8'000, "the replacement");
  fill(SettingsList::kLocalTrack, 8'000, "correction,other");
  fill(SettingsList::kSlop, 4'000, "KAT");
  SettingsFile file;
  file.Update(WriteSettings(user, PartSet::All()));
  return file.ToText();
}

void LoadUserFile(benchmark::State& state) {
  const auto text = OldUserFile();
  std::size_t lines = 0;
  for (auto _ : state) {
    auto file = SettingsFile::Parse(text);
    UserSettings settings;
    ReadSettings(file, PartSet::All(), Reading::kWholeUser, settings);
    benchmark::DoNotOptimize(settings);
    lines = file.lines().size();
  }
  state.counters["lines"] = static_cast<double>(lines);
}
BENCHMARK(LoadUserFile)->Unit(benchmark::kMillisecond);

void SaveUserFile(benchmark::State& state) {
  auto file = SettingsFile::Parse(OldUserFile());
  UserSettings settings;
  ReadSettings(file, PartSet::All(), Reading::kWholeUser, settings);
  for (auto _ : state) {
    file.Update(WriteSettings(settings, PartSet::All()));
    benchmark::DoNotOptimize(file.ToText());
  }
}
BENCHMARK(SaveUserFile)->Unit(benchmark::kMillisecond);

/// Looks up an entry format, which happens for every piece of a translated entry.
void FindEntryFormat(benchmark::State& state) {
  auto settings = DefaultSettings();
  for (auto _ : state) {
    benchmark::DoNotOptimize(
        FindLine(settings.lists[SettingsList::kEntryFormat], "transcript", true));
  }
}
BENCHMARK(FindEntryFormat);

}  // namespace
}  // namespace quorvex
