#include "jobs/reports/inserted_index.h"

#include <string>
#include <vector>

#include "core/prompts.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/editing/paragraph_style.h"
#include "document/model/paragraph_label.h"
#include "string_ids/document.h"

namespace quorvex {
namespace {

CParagraph* FindStartOfIndex(const CEngDoc& document) {
  CParagraph* paragraph = &document.GetFirstParagraph();
  while (paragraph && !FindEndOfIndex(*paragraph)) paragraph = paragraph->Next();
  return paragraph;
}

std::u16string DescribeLine(const CEngDoc& document, const CParagraph& paragraph) {
  const std::u16string text = GetLabelText(document, paragraph) + paragraph.GetPlainText();
  return StdStringToWString(std::to_string(HashBytes(WideToUtf8(text))));
}

void EraseParagraphs(EditSession& edit, CParagraph& first, CParagraph& last) {
  CEngDoc& document = edit.document();
  const bool ends_document = last.Next() == nullptr;
  edit.block.Set({document, first, -1}, ends_document
                                            ? CDocHandle(document, last, last.GetTextLength())
                                            : CDocHandle(document, *last.Next(), -1));
  edit.EraseBlock();
  // What is left of it then is an empty comment.
  if (ends_document) ApplyFormat(edit.cursor, kFixedFormat);
}

void RemoveIndex(EditSession& edit, CParagraph& start) {
  const CEngDoc& document = edit.document();
  CParagraph& end = *FindEndOfIndex(start);
  const std::vector<std::u16string> edges =
      SplitString(document.GetInfoString(DocInfoKey::kIndexEdges), u' ');
  CParagraph* first = start.Next();
  while (first != &end && DescribeLine(document, *first) != edges.front()) first = first->Next();
  CParagraph* last = end.Previous();
  while (last != &start && DescribeLine(document, *last) != edges.back()) last = last->Previous();
  if (last != &start && last->Next()->GetFormat() == kPageBreak) last = last->Next();
  const bool has_text_before = first != &end && first != start.Next();
  const bool has_text_behind = last != &start && last != end.Previous();
  edit.Change([&] {
    const CDocHandle cursor(edit.cursor);
    EraseParagraphs(edit, has_text_before ? *first : start, has_text_behind ? *last : end);
    if (has_text_before) EraseParagraphs(edit, start, start);
    if (has_text_behind) EraseParagraphs(edit, end, end);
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

void KeepEdgesOfIndex(CEngDoc& document, const CEngDoc& draft) {
  document.SetInfoString(DocInfoKey::kIndexEdges,
                         DescribeLine(draft, *draft.GetFirstParagraph().Next()) + u' ' +
                             DescribeLine(draft, draft.GetLastParagraph()));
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
