#include "document/editing/joined_text.h"

#include "document/editing/split_join.h"
#include "document/eng_doc.h"

namespace quorvex {

JoinedText::JoinedText(const std::vector<Part>& parts) {
  std::vector<ParagraphContent> contents;
  for (const Part& part : parts) {
    contents.push_back(part.content);
    letters.insert(letters.end(), part.letters.begin(), part.letters.end());
  }
  CEngDoc document;
  document.SetParagraphs(std::move(contents));
  CParagraph& first = document.GetFirstParagraph();
  while (CParagraph* const next = first.Next()) {
    const int end = first.GetTextLength();
    const bool has_waiting = first.CountEntries() > first.GetStrokeNumberAt(end).end();
    CDocHandle at(document, *next);
    AppendToPreviousParagraph(at, false);
    // Strokes without text stay with the words before them.
    cuts.push_back(has_waiting ? end + ReadCode(first.GetText(), end).length : end);
  }
  content = first.GetContent();
}

}  // namespace quorvex
