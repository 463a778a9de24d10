#include "document/pages/header_text.h"

#include <algorithm>

namespace quorvex {

int FindOrAddLabel(CEngDoc& document, std::u16string text) {
  std::replace_if(
      text.begin(), text.end(), [](char16_t c) { return c < u' '; }, u' ');
  const std::vector<std::u16string>& labels = document.header().labels;
  const auto found = std::find(labels.begin(), labels.end(), text);
  const int number = static_cast<int>(found - labels.begin());
  // The lines needn't be laid out anew, since no paragraph has this label yet.
  if (found == labels.end()) {
    document.EditHeaderKeepingLayout().labels.push_back(std::move(text));
  }
  document.SyncSession();
  return number;
}

}  // namespace quorvex
