#include "document/editing/joined_text.h"

#include <unordered_set>

#include "core/text/chars.h"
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

std::vector<JoinedText::Part> JoinedText::CutLike(const std::vector<Part>& others) const {
  CEngDoc document;
  document.SetParagraphs({content});
  CParagraph& first = document.GetFirstParagraph();
  std::unordered_set<LetterId> below;
  for (std::size_t i = others.size() - 1; i > 0; --i) {
    below.insert(others[i].letters.begin(), others[i].letters.end());
    auto letter = letters.begin();
    int index = 0;
    for (; index < first.GetTextLength(); ++index) {
      if (IsText(first.GetText()[index]) && below.contains(*letter++)) break;
    }
    CDocHandle at(document, first, index);
    SplitParagraphAt(at, true, 0);
  }
  std::vector<Part> parts;
  auto letter = letters.begin();
  for (const CParagraph* each = &first; each; each = each->Next()) {
    const auto end = letter + CountLetters(each->GetText());
    parts.push_back({each->GetContent(), {letter, end}});
    letter = end;
  }
  return parts;
}

}  // namespace quorvex
