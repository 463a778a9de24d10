#pragma once

#include <vector>

#include "dictionary/dix_doc.h"

namespace quorvex {

/// Those of the entries with which a dictionary began that it still has as they were.
std::vector<DixEntry> FindFirstEntries(CDixDoc& dictionary, const std::vector<DixEntry>& first);

}  // namespace quorvex
