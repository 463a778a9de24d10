#include "dictionary/list/dix_cells.h"

#include <algorithm>
#include <chrono>
#include <numeric>

#include "core/resources.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "core/time/time_text.h"
#include "dictionary/editing/ai_items.h"
#include "string_ids/dictionary.h"
#include "string_ids/settings.h"

namespace quorvex {
namespace {

constexpr std::int64_t kSecondsADay = kDayMs / 1000;
constexpr std::int64_t kEndOfYear9999 = 253402214400;

bool IsDate(std::int64_t time) { return time > 0 && time < kEndOfYear9999; }

std::string Count(std::size_t count) { return std::to_string(count); }

}  // namespace

ColumnNumbers SoundColumnOrder(const ColumnNumbers& stored) {
  ColumnNumbers plain;
  std::iota(plain.begin(), plain.end(), 0);
  return std::ranges::is_permutation(stored, plain) ? stored : plain;
}

std::string CellText(const DixEntry& entry, DixSortKind column, std::string_view date_format) {
  switch (column) {
    case DixSortKind::kSteno:
      return DixEntryStenoText(entry);
    case DixSortKind::kText:
      return entry.text;
    case DixSortKind::kCreated:
      return FormatDateCell(entry.created, date_format);
    case DixSortKind::kModified:
      return FormatDateCell(entry.modified, date_format);
    case DixSortKind::kUsed:
      return FormatDateCell(entry.used, date_format);
    case DixSortKind::kUseCount:
      return IntToString(entry.use_count);
    case DixSortKind::kComment:
      return entry.GetComment();
    case DixSortKind::kAIData:
      return entry.IsConflict() ? Count(CountAIItems(entry.AIData())) : std::string();
    case DixSortKind::kStrokes:
      return Count(StrokeCount(entry.key));
    case DixSortKind::kWords:
      return Count(CountChar(entry.text, ' ') + 1);
  }
  return {};
}

std::string FormatDateCell(std::int64_t time, std::string_view format) {
  if (!IsDate(time)) return {};
  if (!format.empty()) return FormatDateTimeText(format, LocalTime(time));
  const std::int64_t now = GetUnixTime();
  return IntToString((now - time) / kSecondsADay);
}

std::string FormatEntryTime(std::int64_t time) {
  if (!IsDate(time)) return {};
  const std::tm local = LocalTime(time);
  constexpr int kTwoDigits = 10;
  return FormatDateTimeText(
      local.tm_mday < kTwoDigits ? "%a %b  %#d %H:%M:%S %Y" : "%a %b %d %H:%M:%S %Y", local);
}

std::string DescribeEntryType(const DixEntry& entry) {
  const std::string keyboard = LoadResString(str::kKeyboardStandard + entry.GetLayout());
  return entry.IsTextKey() ? keyboard + ' ' + LoadResString(str::kTextReplacementLabel) : keyboard;
}

std::vector<std::string> StenoLines(const DixEntry& entry, StenoForm form) {
  if (entry.IsTextKey()) return {DixEntryStenoText(entry)};
  std::vector<std::string> lines;
  for (std::size_t i = 0; i < StrokeCount(entry.key); ++i) {
    lines.push_back(
        StrokeToStenoText({.layout = entry.GetLayout(), .keys = KeysAt(entry.key, i)}, form));
  }
  return lines;
}

std::string SqueezeSteno(std::string line, std::size_t columns) {
  while (line.size() > columns) {
    const std::size_t blank = line.rfind(' ');
    line.erase(blank == line.npos || blank == 0 ? line.size() - 1 : blank, 1);
  }
  return line;
}

std::vector<std::string> WrapCellText(std::string_view text, int width, const TextWidth& measure) {
  std::vector<std::string> lines;
  while (text.size() > 1 && measure(text) > width) {
    std::size_t fitting = 1;
    while (measure(text.substr(0, fitting + 1)) <= width) ++fitting;
    const std::size_t blank = text.substr(0, fitting).rfind(' ');
    const std::size_t end = blank == text.npos || blank == 0 ? fitting : blank + 1;
    lines.emplace_back(text.substr(0, end));
    text.remove_prefix(end);
  }
  lines.emplace_back(text);
  return lines;
}

}  // namespace quorvex
