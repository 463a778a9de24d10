#include "layout/index/link_table.h"

#include <algorithm>

namespace quorvex {

void PdfLinkTable::SelectGroup(std::u16string_view name) {
  if (name.empty()) name = u"CONTENTS";
  if (name != group_name_) {
    group_name_ = name;
    entry_name_.clear();
  }
  const auto found = std::find_if(groups_.begin(), groups_.end(),
                                  [&](const LinkGroup& group) { return group.name == name; });
  group_ = static_cast<std::size_t>(found - groups_.begin());
  if (found == groups_.end()) groups_.push_back({group_name_, {}, {}});
}

LinkGroup& PdfLinkTable::CurrentGroup() {
  if (groups_.empty()) SelectGroup(group_name_);
  return groups_[group_];
}

void PdfLinkTable::SetGroupPattern(std::u16string_view pattern) {
  CurrentGroup().pattern = pattern;
}

void PdfLinkTable::SelectEntry(std::u16string_view name) {
  entry_name_ = name;
  CurrentGroup().entries.try_emplace(entry_name_);
}

LinkEntry& PdfLinkTable::CurrentEntry() { return CurrentGroup().entries[entry_name_]; }

LinkArea& PdfLinkTable::AddArea(const LinkArea& area) {
  std::vector<LinkArea>& areas = CurrentEntry().areas;
  for (LinkArea& known : areas) {
    if (known.page != area.page) continue;
    // Numbering may begin anew.
    if (known.abs_page != 0 && area.abs_page != 0 && known.abs_page != area.abs_page) continue;
    // Of two lines of an index each has a place of its own.
    if (area.listed_at != 0 && known.listed_at != 0 && known.listed_at != area.listed_at) continue;
    if (known.line == 0) known.line = area.line;
    if (known.line != area.line) continue;
    if (!area.IsEmpty()) known = area;
    return known;
  }
  return areas.emplace_back(area);
}

}  // namespace quorvex
