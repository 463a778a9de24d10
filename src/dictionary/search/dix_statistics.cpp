#include "dictionary/search/dix_statistics.h"

#include "command_ids.h"
#include "core/prompts.h"
#include "dictionary/dix_filter.h"
#include "dictionary/search/search_patterns.h"
#include "string_ids/core.h"

namespace quorvex {
namespace {

/// Adds a row for each shortcut that can be counted, and gives the filters of those.
std::vector<DixFilter> AddRows(const UserSettings& settings, SettingsList list,
                               std::vector<DixStatistics::Row>& rows) {
  std::vector<DixFilter> filters;
  for (const SearchShortcut& shortcut : ReadShortcuts(settings.lists[list])) {
    if (shortcut.Has(SearchShortcut::kTyped) || shortcut.Has(SearchShortcut::kBuilt)) continue;
    const std::string pattern = shortcut.PatternFor({}, settings.numbers.words);
    filters.push_back(list == SettingsList::kStenoRegex ? DixFilter(pattern, {})
                                                        : DixFilter({}, pattern));
    rows.push_back({shortcut.name});
  }
  return filters;
}

void Count(const DixEntry& entry, const std::vector<DixFilter>& filters,
           std::vector<DixStatistics::Row>& rows) {
  for (std::size_t i = 0; i < filters.size(); ++i) rows[i].count += filters[i].Matches(entry);
}

}  // namespace

std::optional<DixStatistics> CountEntries(CDixDoc& dictionary, const UserSettings& settings) {
  DixStatistics statistics;
  const auto steno_filters = AddRows(settings, SettingsList::kStenoRegex, statistics.steno);
  const auto text_filters = AddRows(settings, SettingsList::kTextRegex, statistics.text);
  std::vector<DixEntry> entries = dictionary.store().Snapshot();
  const auto progress = StartProgress(cmd::kJobReport, str::kReading);
  progress->SetRange(0, std::ssize(entries));
  std::int64_t done = 0;
  for (DixEntry& entry : entries) {
    if (!progress->Advance(done++)) return {};
    // The strokes are spelled out here, once for all filters. Marked as a text key, the entry is
    // searched in this form.
    if (!entry.IsTextKey()) entry.key = DixEntryStenoText(entry);
    entry.SetTextKey(true);
    Count(entry, steno_filters, statistics.steno);
    Count(entry, text_filters, statistics.text);
  }
  return statistics;
}

}  // namespace quorvex
