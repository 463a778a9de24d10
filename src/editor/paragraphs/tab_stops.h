#pragma once

#include <vector>

#include "settings/values/paragraph_format.h"

namespace quorvex {

// Functions for a format's tab stops, which are in ascending order, with free slots behind them.

/// Sets the tab stops, which may be given in any order. Zeros, duplicates and those that don't fit
/// are left out.
void SetTabStops(PghFormatData& format, std::vector<int> twips);
/// Adds a tab stop and returns its slot, or -1 if there was no room for it. If all slots are in
/// use, the last stop is dropped.
int AddTabStop(PghFormatData& format, int column);
void RemoveTabStop(PghFormatData& format, int slot);

}  // namespace quorvex
