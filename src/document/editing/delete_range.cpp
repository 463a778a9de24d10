#include "document/editing/delete_range.h"

#include "command_ids.h"
#include "core/prompts.h"
#include "document/editing/index_marks.h"
#include "document/editing/split_join.h"
#include "document/editing/text_edit.h"
#include "document/editing/typing_gap.h"
#include "document/eng_doc.h"
#include "document/model/paragraph_label.h"
#include "document/notes/redacted_strokes.h"
#include "string_ids/core.h"

namespace quorvex {

namespace {

/// Makes a deletion include the paragraph's beginning when it starts in front of that: joins the
/// paragraph with the one before. What is left of it would disappear from the page in a command or
/// a header.
void IncludeParagraphBreak(CDocHandle& start, const CDocHandle& end) {
  const CEngDoc& document = start.GetDocument();
  CParagraph& paragraph = start.GetParagraph();
  const bool leaves_rest = !end.IsAtParagraphEnd() && !paragraph.IsPrintCommand();
  const CParagraph* const above = (leaves_rest ? FindFirstMark(paragraph) : paragraph).Previous();
  if (!above || (leaves_rest && !CountsOnPage(document, *above))) {
    start.MoveChars(1);
    return;
  }
  if (leaves_rest) TakeMarksUp(start);
  const CParagraph* const previous = start.GetParagraph().Previous();
  const int seam = previous->GetTextLength();
  JoinWithPreviousParagraph(start);
  start.SetCharIndex(seam);
}

std::unique_ptr<Progress> StartDeleting(const CDocHandle& start, const CDocHandle& end) {
  const CParagraph* const next = start.GetParagraph().Next();
  if (start.paragraph() == end.paragraph() || next == end.paragraph()) return nullptr;
  auto progress = StartProgress(cmd::kDelete, str::kDeleting);
  if (progress) progress->SetRange(start.GetAbsLine(), end.GetAbsLine());
  return progress;
}

/// Erases the rest of the position's paragraph and appends the next one.
void DeleteParagraphRest(CDocHandle& at) {
  CParagraph& paragraph = at.GetParagraph();
  const int index = at.GetCharIndex();
  const int strokes_end = paragraph.GetStrokeNumberAt(paragraph.GetTextLength()).end();
  EraseChars(at, CParagraph::kEverything);
  InsertStrokeCountCode(at, strokes_end - at.GetStrokeRange().end());
  CDocHandle next(at.GetDocument(), *paragraph.Next());
  JoinWithPreviousParagraph(next);
  at.SetCharIndex(index);
}

/// Index items mark text of which something stays, unless somebody has marked them by hand. They go
/// in front of what that is joined to.
void KeepMarks(const CDocHandle& start, const CDocHandle& end) {
  if (start.paragraph() == end.paragraph() || end.IsAtParagraphEnd() || end.IsPrintCommand())
    return;
  const CParagraph& first = FindFirstMark(end.GetParagraph());
  if (start.GetParagraph().IsBefore(first)) MoveMarks(end, start);
}

/// The number of strokes before the position, including those of the translation in which it
/// stands. On a strokes code, the translation that begins there isn't included.
int StrokesBefore(const CDocHandle& at) {
  const StrokeRange range = at.GetStrokeRange();
  return at.GetChar() == kStrokesCode ? range.first : range.end();
}

}  // namespace

int DeleteRange(CDocHandle& start, CDocHandle& end) {
  if (start.IsBeforeParagraphStart()) IncludeParagraphBreak(start, end);
  if (end.IsBeforeParagraphStart()) end.MoveChars(-1);
  if (!start.IsBefore(end)) return 0;
  KeepMarks(start, end);
  TypingGap& gap = start.GetDocument().Get<TypingGap>();
  const TypingGap::Kind left = gap.KindWithout(start, end);
  if (left.is_redacted) RedactedStrokes::KeepDeleted(start, end);
  start.GetDocument().Get<TypedText>().OnErasing(start, end);
  start.GetDocument().Get<ErasedEnd>().OnErasing(start, end);

  const RunAttributes run_before = start.GetRunAttributes();
  const RunAttributes run_behind = end.GetRunAttributes();
  const int first_line = start.GetAbsLine();
  const auto progress = StartDeleting(start, end);
  for (int line = first_line; start.paragraph() != end.paragraph();) {
    if (progress && !progress->Advance(line++)) return 0;
    DeleteParagraphRest(start);
  }

  const int strokes = StrokesBefore(end) - StrokesBefore(start);
  const int index = start.GetCharIndex();
  EraseChars(start, end.GetCharIndex() - index);
  if (run_behind.font != run_before.font) InsertFontCode(start, run_behind.font);
  if (run_behind.type != run_before.type && !start.IsAtParagraphEnd()) {
    InsertTypeCode(start, run_behind.type);
  }
  start.SetCharIndex(index);
  gap.OnErased(start, left);
  return strokes;
}

}  // namespace quorvex
