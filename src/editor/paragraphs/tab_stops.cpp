#include "editor/paragraphs/tab_stops.h"

#include <algorithm>

namespace quorvex {

void SetTabStops(PghFormatData& format, std::vector<int> twips) {
  std::erase_if(twips, [](int stop) { return stop <= 0; });
  std::ranges::sort(twips);
  twips.erase(std::unique(twips.begin(), twips.end()), twips.end());
  twips.resize(PghFormatData::kTabStops);
  std::ranges::copy(twips, format.tab_stops.begin());
}

int AddTabStop(PghFormatData& format, int column) {
  if (column <= 0) return -1;
  std::vector<int> stops(format.tab_stops.begin(), format.tab_stops.end());
  stops.push_back(column * kTwipsPerColumn);
  SetTabStops(format, stops);
  const auto found = std::ranges::find(format.tab_stops, stops.back());
  return found == format.tab_stops.end() ? -1 : static_cast<int>(found - format.tab_stops.begin());
}

void RemoveTabStop(PghFormatData& format, int slot) {
  if (slot < 0 || slot >= std::ssize(format.tab_stops)) return;
  format.tab_stops[slot] = 0;
  SetTabStops(format, {format.tab_stops.begin(), format.tab_stops.end()});
}

}  // namespace quorvex
