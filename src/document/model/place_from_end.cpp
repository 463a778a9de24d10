#include "document/model/place_from_end.h"

#include <algorithm>

#include "document/eng_doc.h"

namespace quorvex {

int CountCharactersToEnd(const CDocHandle& place) {
  int count = 0;
  for (const CParagraph* at = place.paragraph(); at; at = at->Next()) {
    const int first = at == place.paragraph() ? std::max(place.index(), 0) : 0;
    for (int i = first; i < at->GetTextLength(); ++i) count += at->text().IsTextAt(i);
  }
  return count;
}

std::optional<CDocHandle> FindFromEnd(CEngDoc& document, int to_end) {
  for (CParagraph* at = &document.GetLastParagraph(); at && to_end > 0; at = at->Previous()) {
    for (int i = at->GetTextLength() - 1; i >= 0; --i) {
      if (at->text().IsTextAt(i) && --to_end == 0) return CDocHandle(document, *at, i);
    }
  }
  return {};
}

}  // namespace quorvex
