#include "realtime/status_figures.h"

#include "core/text/strings.h"
#include "document/eng_doc.h"

namespace quorvex {
namespace {

constexpr int kLongestPause = 20000;
constexpr int kEntriesForARate = 25;

std::string PerMinute(std::int64_t entries, std::int64_t ms) {
  return std::to_string((entries * 60 + 1) / (ms / 1000 + 1));
}

}  // namespace

void StatusFigures::Update(CEngDoc& document, std::int32_t last_text_time) {
  const int entry_count = document.GetInfoInt(DocInfoKey::kEntries);
  const int untranslated = document.GetInfoInt(DocInfoKey::kUntranslated);
  const int conflict_count = document.GetInfoInt(DocInfoKey::kConflicts);
  const int resolved = document.GetInfoInt(DocInfoKey::kConflictsSelected);
  entries = std::to_string(entry_count);
  untranslates = std::to_string(untranslated);
  untranslates_share = FormatPercent(untranslated, entry_count);
  conflicts = std::to_string(conflict_count);
  conflicts_share = FormatPercent(conflict_count, entry_count);
  selected = std::to_string(resolved);
  selected_share = FormatPercent(resolved, conflict_count);
  if (last_text_time != 0) MeasureSpeed(document, entry_count, last_text_time);
}

void StatusFigures::MeasureSpeed(CEngDoc& document, std::int64_t entry_count, std::int32_t time) {
  const std::int32_t span = time - sampled_time_;
  if (span >= 1 && span <= kLongestPause) {
    if (entry_count < sampled_entries_ + kEntriesForARate) return;
    const std::int64_t total =
        std::int64_t{std::max(document.GetInfoInt(DocInfoKey::kTotalTime), 0)} + span;
    document.SetInfoInt(DocInfoKey::kTotalTime, total);
    current_rate = PerMinute(entry_count - sampled_entries_, span);
    total_rate = "T:" + PerMinute(entry_count, total);
  }
  sampled_entries_ = entry_count;
  sampled_time_ = time;
}

std::string StatusFigures::GetLines(int rows) const {
  std::string lines;
  const auto add = [&](StatusRow row, const std::string& line) {
    if (rows & row) lines += line + "\r\n";
  };
  add(kEntriesRow, "Entries: " + entries);
  add(kUntranslatesRow, "Untrans: " + untranslates + " (" + untranslates_share + ")");
  add(kConflictsRow, "Conflicts: " + conflicts + " (" + conflicts_share + ")");
  add(kSelectedRow, "Conflict AI: " + selected + " (" + selected_share + ")");
  add(kSpeedRow, "WPM current: " + current_rate + ", total: " + total_rate);
  return lines;
}

}  // namespace quorvex
