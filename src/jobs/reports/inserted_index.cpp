#include "jobs/reports/inserted_index.h"

#include "core/prompts.h"
#include "document/editing/paragraph_style.h"
#include "string_ids/document.h"

namespace quorvex {
namespace {

CParagraph* FindStartOfIndex(const CEngDoc& document) {
  CParagraph* paragraph = &document.GetFirstParagraph();
  while (paragraph && !FindEndOfIndex(*paragraph)) paragraph = paragraph->Next();
  return paragraph;
}

void RemoveIndex(EditSession& edit, CParagraph& start) {
  CEngDoc& document = edit.document();
  CParagraph& end = *FindEndOfIndex(start);
  const bool ends_document = end.Next() == nullptr;
  edit.Change([&] {
    const CDocHandle cursor(edit.cursor);
    edit.block.Set({document, start, -1}, ends_document
                                              ? CDocHandle(document, end, end.GetTextLength())
                                              : CDocHandle(document, *end.Next(), -1));
    edit.EraseBlock();
    // What is left of it then is an empty comment.
    if (ends_document) ApplyFormat(edit.cursor, kFixedFormat);
    edit.PlaceCursor(cursor);
  });
}

}  // namespace

// The search stops where another index begins. If the end of this one has been deleted, that of the
// other must not take the testimony in between along.
CParagraph* FindEndOfIndex(CParagraph& paragraph) {
  if (!IsComment(paragraph, kIndexStart)) return nullptr;
  for (CParagraph* later = paragraph.Next(); later; later = later->Next()) {
    if (IsComment(*later, kIndexEnd)) return later;
    if (IsComment(*later, kIndexStart)) break;
  }
  return nullptr;
}

void OfferToRemoveIndex(EditSession& edit) {
  edit.ClearBlock();
  edit.Show();
  if (!FindStartOfIndex(edit.document())) return;
  if (ShowAlert(str::kRemoveExistingIndex, Buttons::kYesNo) != Answer::kYes) return;
  // Others may have edited while the user was asked.
  if (CParagraph* const start = FindStartOfIndex(edit.document())) RemoveIndex(edit, *start);
}

}  // namespace quorvex
