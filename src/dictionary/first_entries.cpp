#include "dictionary/first_entries.h"

#include <algorithm>
#include <iterator>

namespace quorvex {

std::vector<DixEntry> FindFirstEntries(CDixDoc& dictionary, const std::vector<DixEntry>& first) {
  std::vector<DixEntry> left;
  std::ranges::copy_if(first, std::back_inserter(left), [&dictionary](const DixEntry& entry) {
    DixEntry present = entry;
    return dictionary.store().FindExact(present, false) && present.text == entry.text;
  });
  return left;
}

}  // namespace quorvex
