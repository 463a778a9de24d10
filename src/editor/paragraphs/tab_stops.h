#pragma once

#include <vector>

#include "settings/values/paragraph_format.h"

namespace quorvex {

// A format's tab stops ascend, and free slots follow them.

/// In any order; zeros and doubles are left out, and so is what doesn't fit.
void SetTabStops(PghFormatData& format, std::vector<int> twips);
/// The slot of the stop; -1 when it isn't there afterwards. The last stop may drop off.
int AddTabStop(PghFormatData& format, int column);
void RemoveTabStop(PghFormatData& format, int slot);

}  // namespace quorvex
