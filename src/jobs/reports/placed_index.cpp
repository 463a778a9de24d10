#include "jobs/reports/placed_index.h"

#include <algorithm>

#include "document/files/transcript_data.h"
#include "document/model/index_command.h"
#include "editor/edit_session.h"
#include "jobs/reports/index_collector.h"
#include "jobs/reports/index_preview.h"

namespace quorvex {
namespace {

/// Where the text behind the place begins, in a copy of its transcript.
CDocHandle FindInCopy(const CDocHandle& place, CEngDoc& copy) {
  CParagraph* paragraph = &copy.GetFirstParagraph();
  for (const CParagraph* before = place.GetParagraph().Previous(); before;
       before = before->Previous()) {
    paragraph = paragraph->Next();
  }
  CDocHandle at(copy, *paragraph, place.index());
  // A command in front of the index speaks of the text behind it.
  if (at.IsAtParagraphTextStart()) at.SetBeforeParagraphStart();
  while (at.IsBeforeParagraphStart() && !at.IsFirstParagraph() &&
         IsIndexItem(*at.GetParagraph().Previous())) {
    at = CDocHandle(copy, *at.GetParagraph().Previous(), -1);
  }
  return at;
}

bool HaveSameLines(const AutoIndex& one, const AutoIndex& other) {
  return std::ranges::equal(one.items, other.items, [](const auto& a, const auto& b) {
    return a.text == b.text && a.locations.size() == b.locations.size();
  });
}

}  // namespace

std::vector<AutoIndex> CollectPlacedIndex(const CDocHandle& place, const ReportScope& scope) {
  std::vector<AutoIndex> indexes = CollectIndex(place, scope);
  CEngDoc copy(place.GetDocument().user());
  LoadSnapshot(copy, TakeSnapshot(place.GetDocument()));
  copy.SetPath(place.GetDocument().GetPath());  // the scope may name it, too
  EditSession edit(copy);
  edit.cursor = FindInCopy(place, copy);
  IndexPreview(copy, indexes).InsertIndexText(edit);
  const std::vector<AutoIndex> printed = CollectIndex(edit.cursor, scope);
  for (std::size_t i = 0; i < std::min(indexes.size(), printed.size()); ++i) {
    if (!HaveSameLines(indexes[i], printed[i])) continue;
    for (std::size_t item = 0; item < indexes[i].items.size(); ++item) {
      indexes[i].items[item].printed_location = printed[i].items[item].GetLocation();
    }
  }
  return indexes;
}

}  // namespace quorvex
