#include "settings/rules/rule_lists.h"

#include <algorithm>
#include <unordered_map>
#include <utility>

namespace quorvex {

bool IsSorted(SettingsList list) {
  switch (list) {
    case SettingsList::kAutoReplace:
    case SettingsList::kEntryFormat:
    case SettingsList::kPreSuf:
    case SettingsList::kOnestroke:
    case SettingsList::kLocalTrack:
    case SettingsList::kSpellAux:
    case SettingsList::kCommon:
    case SettingsList::kSlop:
    case SettingsList::kABCommon:
      return true;
    default:  // in the others the order of the lines matters
      return false;
  }
}

bool TakesAnyLine(SettingsList list) {
  switch (list) {
    case SettingsList::kNorm:
    case SettingsList::kSpellAux:
    case SettingsList::kCommon:
    case SettingsList::kABCommon:
    case SettingsList::kABTheory:
    case SettingsList::kTranArdelis:
    case SettingsList::kCoverPage:
      return true;
    default:
      return false;
  }
}

std::string_view LineKey(std::string_view line) { return line.substr(0, line.find('=')); }

std::string_view LineValue(std::string_view line) {
  const auto equals = line.find('=');
  return equals == std::string_view::npos ? std::string_view() : line.substr(equals + 1);
}

void SortSettingsLines(StringList& lines, int /*kind*/) {
  const auto by_key = [](const std::string& a, const std::string& b) {
    return LineKey(a) < LineKey(b);
  };
  if (!std::is_sorted(lines.begin(), lines.end(), by_key)) {
    std::stable_sort(lines.begin(), lines.end(), by_key);
  }
}

StringList MergeLines(SettingsList list, StringList old_lines, StringList new_lines) {
  if (list == SettingsList::kNorm || list == SettingsList::kCoverPage) return new_lines;
  std::unordered_map<std::string, std::size_t> places;
  for (std::size_t i = 0; i < old_lines.size(); ++i) places.emplace(LineKey(old_lines[i]), i);
  for (auto& line : new_lines) {
    const auto [place, is_new] = places.try_emplace(std::string(LineKey(line)), old_lines.size());
    if (is_new) {
      old_lines.push_back(std::move(line));
    } else {
      old_lines[place->second] = std::move(line);
    }
  }
  return old_lines;
}

namespace {

/// The first line of a sorted list whose key is not before `key`.
StringList::const_iterator LowerBound(const StringList& lines, std::string_view key) {
  return std::lower_bound(
      lines.begin(), lines.end(), key,
      [](const std::string& line, std::string_view sought) { return LineKey(line) < sought; });
}

}  // namespace

int FindLine(const StringList& lines, std::string_view key, bool sorted) {
  const auto found = sorted ? LowerBound(lines, key) : std::ranges::find(lines, key, LineKey);
  if (found == lines.end() || LineKey(*found) != key) return -1;
  return static_cast<int>(found - lines.begin());
}

int FindPatternLine(const StringList& lines, std::string_view key) {
  if (const int place = FindLine(lines, key, true); place >= 0) return place;
  for (auto length = key.size() + 1; length-- > 0;) {
    const auto wildcard = std::string(key.substr(0, length)) + '*';
    const auto found = LowerBound(lines, wildcard);
    if (found != lines.end() && LineKey(*found).starts_with(wildcard)) {
      return static_cast<int>(found - lines.begin());
    }
  }
  return -1;
}

}  // namespace quorvex
