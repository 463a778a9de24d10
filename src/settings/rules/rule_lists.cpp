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
    default:  // the order of the lines means something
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

int FindSorted(const StringList& lines, std::string_view key) {
  auto found = LowerBound(lines, key);
  if (found != lines.end() && LineKey(*found) == key)
    return static_cast<int>(found - lines.begin());
  for (auto length = key.size() + 1; length-- > 0;) {
    const auto wildcard = std::string(key.substr(0, length)) + '*';
    found = LowerBound(lines, wildcard);
    if (found != lines.end() && LineKey(*found).starts_with(wildcard)) {
      return static_cast<int>(found - lines.begin());
    }
  }
  return -1;
}

int FindUnsorted(const StringList& lines, std::string_view key) {
  int best = -1;
  std::size_t best_length = 0;
  for (std::size_t i = 0; i < lines.size(); ++i) {
    const auto line_key = LineKey(lines[i]);
    if (line_key == key) return static_cast<int>(i);
    const auto star = line_key.find('*');
    if (star == std::string_view::npos || !key.starts_with(line_key.substr(0, star))) continue;
    if (best >= 0 && star <= best_length) continue;
    best = static_cast<int>(i);
    best_length = star;
  }
  return best;
}

}  // namespace

int FindLine(const StringList& lines, std::string_view key, bool sorted) {
  return sorted ? FindSorted(lines, key) : FindUnsorted(lines, key);
}

}  // namespace quorvex
