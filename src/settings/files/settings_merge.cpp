#include "settings/files/settings_merge.h"

#include <algorithm>
#include <map>
#include <string>

namespace quorvex {
namespace {

using Lines = std::vector<SettingsFile::Line>;
using Groups = std::map<std::string, Lines>;

const std::string& GroupOf(const SettingsFile::Line& line) {
  return line.list.empty() ? line.key : line.list;
}

Groups Group(const Lines& lines) {
  Groups groups;
  for (const auto& line : lines) groups[GroupOf(line)].push_back(line);
  return groups;
}

bool IsSame(const Lines& a, const Lines& b) {
  return std::ranges::equal(
      a, b, [](const auto& x, const auto& y) { return x.key == y.key && x.value == y.value; });
}

}  // namespace

std::vector<SettingsFile::Line> MergeSettings(const Lines& before, const Lines& mine,
                                              const Lines& theirs) {
  Groups old = Group(before);
  Groups own = Group(mine);
  Groups other = Group(theirs);
  Lines merged;
  const auto add = [&merged](Lines& group) {
    merged.insert(merged.end(), group.begin(), group.end());
    group.clear();
  };
  for (const auto& line : mine) {
    Lines& group = own[GroupOf(line)];
    if (group.empty()) continue;  // the list was added whole with its first line
    const bool is_theirs = IsSame(group, old[GroupOf(line)]) && other.contains(GroupOf(line));
    if (is_theirs) group = other[GroupOf(line)];
    add(group);
  }
  for (const auto& line : theirs) {
    const std::string& name = GroupOf(line);
    if (!own.contains(name) && !old.contains(name)) add(other[name]);
  }
  return merged;
}

}  // namespace quorvex
