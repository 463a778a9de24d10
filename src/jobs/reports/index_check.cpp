#include "jobs/reports/index_check.h"

#include <algorithm>
#include <set>
#include <string>
#include <vector>

#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/model/paragraph_label.h"
#include "jobs/reports/index_collector.h"
#include "jobs/reports/inserted_index.h"

namespace quorvex {
namespace {

struct IndexLine {
  std::u16string label;  ///< an item's name with its places behind it
  std::u16string description;
};

std::vector<IndexLine> ListIndexLines(const CEngDoc& document) {
  std::vector<IndexLine> lines;
  for (CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
    const CParagraph* const end = FindEndOfIndex(*at);
    for (; end && at != end; at = at->Next()) {
      lines.push_back({GetLabelText(document, *at), at->GetPlainText()});
    }
  }
  return lines;
}

bool Names(const IndexLine& line, const AutoIndexItem& item) {
  return line.label == item.text || line.label.starts_with(item.text + u'{') ||
         line.label.starts_with(item.text + u" {");
}

/// A line may have further places from other transcripts.
bool HasPlaces(const IndexLine& line, const AutoIndexItem& item) {
  return std::ranges::all_of(item.locations, [&](const IndexLocation& location) {
    return line.label.find(location.text, item.text.size()) != line.label.npos;
  });
}

bool HasMoved(const AutoIndexItem& item, const std::vector<IndexLine>& lines) {
  const auto names_item = [&](const IndexLine& line) { return Names(line, item); };
  return std::ranges::any_of(lines, names_item) &&
         std::ranges::none_of(lines, [&](const IndexLine& line) {
           return names_item(line) && HasPlaces(line, item);
         });
}

/// What tells an item from others: its name and its description.
std::u16string MakeMark(std::u16string_view label, std::u16string_view description) {
  std::u16string name(label.substr(0, label.find(u'{')));
  name.erase(name.find_last_not_of(u' ') + 1);
  std::u16string words = name + u'|' + std::u16string(description);
  std::ranges::replace(words, kLockSpace, u' ');
  return IntToWideText(HashBytes(WideToUtf8(words)));
}

using Marks = std::set<std::u16string>;

Marks ListMarks(const std::vector<AutoIndex>& indexes) {
  Marks marks;
  for (const AutoIndex& index : indexes) {
    for (const AutoIndexItem& item : index.items) {
      marks.insert(MakeMark(item.text, item.description));
    }
  }
  return marks;
}

/// Whether an item that has come since the index was made is missing there, or one that has gone
/// is still listed.
bool HasComeOrGone(const Marks& before, const Marks& now, const std::vector<IndexLine>& lines) {
  Marks listed;
  for (const IndexLine& line : lines) listed.insert(MakeMark(line.label, line.description));
  const auto has_come = [&](const std::u16string& mark) {
    return !before.contains(mark) && !listed.contains(mark);
  };
  const auto has_gone = [&](const std::u16string& mark) {
    return !now.contains(mark) && listed.contains(mark);
  };
  return std::ranges::any_of(now, has_come) || std::ranges::any_of(before, has_gone);
}

}  // namespace

void KeepItemsOfIndex(CEngDoc& document) {
  std::u16string marks;
  for (const std::u16string& mark : ListMarks(CollectIndex(CDocHandle(document), {}))) {
    marks += marks.empty() ? mark : u' ' + mark;
  }
  document.SetInfoString(DocInfoKey::kIndexItems, marks);
}

bool IsIndexOutdated(CEngDoc& document) {
  const std::vector<IndexLine> lines = ListIndexLines(document);
  if (lines.empty()) return false;
  const std::vector<AutoIndex> indexes = CollectIndex(CDocHandle(document), {});
  // An index from elsewhere has only its places.
  const std::u16string kept = document.GetInfoString(DocInfoKey::kIndexItems);
  const std::vector<std::u16string> marks = SplitString(kept, u' ');
  if (!kept.empty() && HasComeOrGone({marks.begin(), marks.end()}, ListMarks(indexes), lines)) {
    return true;
  }
  return std::ranges::any_of(indexes, [&](const AutoIndex& index) {
    return std::ranges::any_of(index.items,
                               [&](const AutoIndexItem& item) { return HasMoved(item, lines); });
  });
}

}  // namespace quorvex
