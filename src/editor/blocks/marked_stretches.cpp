#include "editor/blocks/marked_stretches.h"

#include <algorithm>

#include "document/editing/pending_changes.h"
#include "document/editing/text_edit.h"

namespace quorvex {

std::vector<Stretch> GetStretches(const TextBlock& block) {
  std::vector<Stretch> stretches;
  if (block.IsEmpty()) return stretches;
  CEngDoc& document = block.start().GetDocument();
  CParagraph* const first = &block.start().GetParagraph();
  CParagraph* const ending = &block.end().GetParagraph();
  CParagraph* const last = block.EndsBeforeParagraph() ? ending->Previous() : ending;
  for (CParagraph* paragraph = first;; paragraph = paragraph->Next()) {
    const int from = paragraph == first ? block.start().index() : 0;
    const int to = paragraph == ending ? block.end().index() : paragraph->GetTextLength();
    stretches.push_back(
        {{document, *paragraph, std::max(from, 0)}, {document, *paragraph, std::max(to, 0)}});
    stretches.back().start.SkipToTextChar();
    stretches.back().end.SkipToTextChar();
    if (paragraph == last) return stretches;
  }
}

std::vector<Stretch> GetMovedStretches(const TextBlock& block) {
  std::vector<Stretch> stretches = GetStretches(block);
  std::erase_if(stretches, [&block](const Stretch& each) {
    return block.LeavesMark(each.start.GetParagraph());
  });
  if (stretches.empty()) return stretches;
  CEngDoc& document = block.start().GetDocument();
  std::vector<Stretch> marks;
  for (CParagraph* mark = &block.FindFirstTaken(); mark != block.start().paragraph();
       mark = mark->Next()) {
    marks.push_back({{document, *mark}, {document, *mark, mark->GetTextLength()}});
    marks.back().start.SkipToTextChar();
  }
  stretches.insert(stretches.begin(), marks.begin(), marks.end());
  return stretches;
}

void ForEachStretch(const TextBlock& block, const std::function<void(Stretch&)>& change) {
  for (Stretch& stretch : GetStretches(block)) {
    change(stretch);
    SendPendingChanges(stretch.start);
  }
}

void SetRunCode(Stretch& stretch, char16_t code, int value) {
  if (!stretch.start.IsBefore(stretch.end)) return;
  const auto in_force = [code](const CDocHandle& at) {
    return code == kFontCode ? at.GetRunAttributes().font : at.GetTextType();
  };
  const auto put_in_force = [&](CDocHandle& at, int wanted) {
    if (in_force(at) != wanted) InsertText(at, EncodeCode(code, wanted));
  };
  const int behind = in_force(stretch.end);
  CDocHandle codes(stretch.start);
  codes.SetCharIndex(codes.GetParagraph().text().BackOverCodes(codes.index()));
  RemoveRunCodes(codes, stretch.end, code);
  put_in_force(stretch.start, value);
  put_in_force(stretch.end, behind);
}

}  // namespace quorvex
