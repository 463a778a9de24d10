#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

/// A place that a PDF's outline leads to. The rectangle is in points from the sheet's lower left
/// corner; it is empty when only page or line are known.
struct LinkArea {
  int page = 0;  ///< as printed
  int line = 0;  ///< 0: the whole page
  int left = 0;
  int top = 0;
  int right = 0;
  int bottom = 0;
  int abs_page = 0;   ///< from the document's start; 0: only the printed number is known
  int listed_on = 0;  ///< the page of the index that names the place, counted in the same way
  int listed_at = 0;  ///< the line there, from the document's start

  bool IsEmpty() const { return left == right || top == bottom; }
  bool operator==(const LinkArea&) const = default;
};

struct LinkEntry {
  std::u16string attachment;  ///< file of an exhibit, as the transcript names it
  std::u16string target;      ///< text of the paragraph that names the entry
  std::vector<LinkArea> areas;
};

struct LinkGroup {
  std::u16string name;
  std::u16string pattern;  ///< finds the entries in running text: "Exhibit *"
  std::map<std::u16string, LinkEntry> entries;
};

/// What a PDF needs beside its pages: groups of the outline, their entries, where those are spoken
/// of, and the exhibits behind them.
class PdfLinkTable {
 public:
  const std::vector<LinkGroup>& groups() const { return groups_; }
  void Clear() { *this = {}; }

  /// An empty name means "CONTENTS". A group that there isn't is added.
  void SelectGroup(std::u16string_view name);
  LinkGroup& CurrentGroup();
  void SetGroupPattern(std::u16string_view pattern);
  /// An entry that there isn't is added to the current group.
  void SelectEntry(std::u16string_view name);
  /// The one with the empty name when none was selected in this group.
  LinkEntry& CurrentEntry();
  void SetEntryAttachment(std::u16string_view path) { CurrentEntry().attachment = path; }
  void SetEntryTarget(std::u16string_view text) { CurrentEntry().target = text; }
  /// Completes what is known of the page or line, else adds a place.
  LinkArea& AddArea(const LinkArea& area);

 private:
  std::vector<LinkGroup> groups_;
  std::size_t group_ = 0;
  std::u16string group_name_;
  std::u16string entry_name_;
};

}  // namespace quorvex
