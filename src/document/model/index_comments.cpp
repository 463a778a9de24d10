#include "document/model/index_comments.h"

#include "document/model/paragraph_label.h"

namespace quorvex {

// The search stops where another index begins. If the end of this one has been deleted, that of the
// other must not take the testimony in between along.
CParagraph* FindEndOfIndex(const CParagraph& paragraph) {
  if (!IsComment(paragraph, kIndexStart)) return nullptr;
  for (CParagraph* later = paragraph.Next(); later; later = later->Next()) {
    if (IsComment(*later, kIndexEnd)) return later;
    if (IsComment(*later, kIndexStart)) break;
  }
  return nullptr;
}

CParagraph* FindTextBehind(const CEngDoc& document, const CParagraph& command) {
  CParagraph* text = command.Next();
  while (text && !CountsOnPage(document, *text)) {
    if (CParagraph* const end = FindEndOfIndex(*text)) text = end;
    text = text->Next();
  }
  return text;
}

}  // namespace quorvex
