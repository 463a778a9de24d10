#include "document/editing/index_marks.h"

#include <vector>

#include "document/editing/pending_changes.h"
#include "document/editing/split_join.h"
#include "document/eng_doc.h"
#include "document/model/copied_paragraph.h"
#include "document/sharing/letters.h"

namespace quorvex {

namespace {

bool HasWords(const CParagraph& paragraph) { return !paragraph.GetPlainText().empty(); }

/// The letter of a paragraph that an item marks.
CDocHandle FindLetter(const CDocHandle& mark, const CDocHandle& marked) {
  const auto noted = mark.GetDocument().Get<IndexedLetters>().Find(mark.GetParagraph());
  if (noted && noted->paragraph() == marked.paragraph()) return *noted;
  CDocHandle first(marked.GetDocument(), marked.GetParagraph());
  first.SkipToTextChar();
  return first;
}

std::vector<CDocHandle> FindMarks(const CDocHandle& marked) {
  std::vector<CDocHandle> marks;
  for (CParagraph* at = &FindFirstMark(marked.GetParagraph()); at != marked.paragraph();
       at = at->Next()) {
    marks.emplace_back(marked.GetDocument(), *at);
  }
  return marks;
}

/// Only its strokes stay.
void RemoveMark(CDocHandle mark) {
  mark.GetParagraph().SetText({});
  const CParagraph* const previous = mark.GetParagraph().Previous();
  if (previous) {
    const AirMark label = previous->air().label();
    JoinWithPreviousParagraph(mark);
    mark.GetParagraph().SetLabelAirMark(label);
  } else if (mark.StepParagraph(true)) {
    JoinWithPreviousParagraph(mark, true);
  }
}

/// Moves a single item, which goes on to mark the same letter.
void MoveMark(const CDocHandle& mark, const CDocHandle& marked, const CDocHandle& to) {
  CEngDoc& document = mark.GetDocument();
  const CDocHandle letter = FindLetter(mark, marked);
  CDocHandle moved(to);
  MakeParagraphBefore(moved);
  CParagraph& paragraph = moved.GetParagraph();
  ParagraphAttributes attributes = mark.GetParagraph().attributes();
  attributes.strokes = 0;
  attributes.time = paragraph.GetTimeStamp();
  paragraph.SetAttributes(attributes);
  paragraph.SetText(TextCopier(document, document, false, 0).Copy(mark.GetParagraph(), false));
  if (Letters* const letters = document.Find<Letters>()) {
    letters->NameCopied(paragraph, 0, letters->Get(mark.GetParagraph()), true);
  }
  SendPendingChanges(moved);
  document.Get<IndexedLetters>().Set(paragraph, letter);
  RemoveMark(mark);
}

}  // namespace

CParagraph& FindFirstMark(CParagraph& marked) {
  CParagraph* first = &marked;
  while (first->Previous() && MarksText(*first->Previous())) first = first->Previous();
  return *first;
}

void MakeParagraphAbove(CDocHandle& at) {
  at.MoveTo(FindFirstMark(at.GetParagraph()), 0);
  MakeParagraphBefore(at);
}

void MoveMarks(const CDocHandle& marked, const CDocHandle& to) {
  for (const CDocHandle& mark : FindMarks(marked)) MoveMark(mark, marked, to);
}

void RemoveMarks(const CDocHandle& marked) {
  for (const CDocHandle& mark : FindMarks(marked)) RemoveMark(mark);
}

void TakeMarksUp(const CDocHandle& joined) {
  if (!HasWords(joined.GetParagraph())) return RemoveMarks(joined);
  CParagraph* const above = FindFirstMark(joined.GetParagraph()).Previous();
  if (above) MoveMarks(joined, CDocHandle(joined.GetDocument(), *above));
}

void TakeMarksDown(const CDocHandle& first_half, const CDocHandle& second_half) {
  if (first_half.paragraph() == second_half.paragraph()) return;
  const IndexedLetters& letters = first_half.GetDocument().Get<IndexedLetters>();
  const bool is_whole =
      !HasWords(first_half.GetParagraph()) && HasWords(second_half.GetParagraph());
  for (const CDocHandle& mark : FindMarks(first_half)) {
    const std::optional<CDocHandle> letter = letters.Find(mark.GetParagraph());
    const CParagraph* const place = letter ? letter->paragraph() : nullptr;
    const bool is_below =
        place == second_half.paragraph() || (is_whole && place != first_half.paragraph());
    if (is_below) MoveMark(mark, second_half, second_half);
  }
}

void IndexedLetters::OnWriting(const CDocHandle& at) {
  CParagraph* mark = at.GetParagraph().Previous();
  if (!mark || !MarksText(*mark) || !at.IsAtParagraphTextStart() || at.IsAtParagraphEnd()) return;
  for (; mark && MarksText(*mark); mark = mark->Previous()) {
    const std::optional<CDocHandle> letter = Find(*mark);
    const bool is_behind = letter && letter->paragraph() == at.paragraph() && letter->IsAfter(at);
    if (!is_behind) Set(*mark, at);
  }
}

std::optional<CDocHandle> IndexedLetters::Find(const CParagraph& mark) const {
  const auto found = letters_.find(mark.GetId());
  if (found == letters_.end()) return {};
  return found->second;
}

}  // namespace quorvex
