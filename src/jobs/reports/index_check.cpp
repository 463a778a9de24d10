#include "jobs/reports/index_check.h"

#include <algorithm>
#include <string>
#include <vector>

#include "document/model/paragraph_label.h"
#include "jobs/reports/index_collector.h"
#include "jobs/reports/inserted_index.h"

namespace quorvex {
namespace {

/// The labels of all index lines: an item's name with its places behind it.
std::vector<std::u16string> ListIndexLines(const CEngDoc& document) {
  std::vector<std::u16string> lines;
  for (CParagraph* at = &document.GetFirstParagraph(); at; at = at->Next()) {
    const CParagraph* const end = FindEndOfIndex(*at);
    for (; end && at != end; at = at->Next()) lines.push_back(GetLabelText(document, *at));
  }
  return lines;
}

}  // namespace

bool IsIndexOutdated(CEngDoc& document) {
  const std::vector<std::u16string> lines = ListIndexLines(document);
  if (lines.empty()) return false;
  const auto is_outdated = [&lines](const AutoIndexItem& item) {
    const auto names_item = [&](const std::u16string& line) {
      return line.starts_with(item.text + u'{') || line.starts_with(item.text + u" {");
    };
    // A line may have further places from other transcripts.
    const auto has_places = [&](const std::u16string& line) {
      return names_item(line) && std::ranges::all_of(item.locations, [&](const auto& location) {
               return line.find(location.text, item.text.size()) != line.npos;
             });
    };
    return std::ranges::any_of(lines, names_item) && std::ranges::none_of(lines, has_places);
  };
  return std::ranges::any_of(CollectIndex(CDocHandle(document), {}), [&](const AutoIndex& index) {
    return std::ranges::any_of(index.items, is_outdated);
  });
}

}  // namespace quorvex
