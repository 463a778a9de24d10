#include "document/editing/pending_changes.h"
#include "document/eng_doc.h"
#include "document/model/doc_handle.h"
#include "document/pages/pagination.h"
#include "settings/values/paragraph_format.h"

namespace quorvex {

void CDocHandle::GoTo(CParagraph& paragraph, int index, bool resend) {
  if (&paragraph != this->paragraph() && document_->cursor() == this) {
    resend ? LeaveParagraph(*this) : SendPendingChanges(*this);
  }
  MoveTo(paragraph, index);
}

void CDocHandle::MoveToDocumentStart() { GoTo(document_->GetFirstParagraph(), 0); }

void CDocHandle::MoveToDocumentEnd() {
  CParagraph& last = document_->GetLastParagraph();
  GoTo(last, last.GetTextLength());
}

void CDocHandle::SkipToTextChar() { SetIndex(GetParagraph().text().SkipCodes(index())); }

bool CDocHandle::StepParagraph(bool forward, bool resend) {
  CParagraph* const target = forward ? GetParagraph().Next() : GetParagraph().Previous();
  if (!target) return false;
  GoTo(*target, 0, resend);
  return true;
}

bool CDocHandle::MoveChars(int count) {
  for (; count > 0; --count) {
    if (IsAtParagraphEnd()) {
      if (!StepParagraph(true)) return false;
    } else {
      SetIndex(GetParagraph().text().NextText(index()));
    }
  }
  for (; count < 0; ++count) {
    const int before = GetParagraph().text().PreviousText(index());
    if (before != -1) {
      SetIndex(before);
    } else {
      if (!StepParagraph(false)) return false;
      MoveToParagraphEnd();
    }
  }
  return true;
}

// Lines -------------------------------------------------------------------------------------------

bool CDocHandle::MoveLine(bool down) {
  Pagination& pagination = document_->pagination();
  const auto& lines = pagination.GetLines(GetParagraph());
  const int first = pagination.HasLabelLine(GetParagraph()) ? 1 : 0;
  const int target = pagination.FindLine(GetParagraph(), index()) + (down ? 1 : -1);
  if (target >= first && target < static_cast<int>(lines.size())) {
    SetIndex(lines[target].start);
  } else {
    if (!StepParagraph(down)) return false;
    if (!down) SetIndex(pagination.GetLines(GetParagraph()).back().start);
  }
  SkipToTextChar();
  return true;
}

void CDocHandle::MoveToLineStart() {
  SetIndex(GetLineStart());
  SkipToTextChar();
}

void CDocHandle::MoveToLineEnd() {
  const int next = FindNextLineStart();
  SetIndex(next < GetParagraphLength() ? GetParagraph().text().PreviousText(next)
                                       : GetParagraphLength());
}

void CDocHandle::MoveToColumn(int column) {
  const int next_line = FindNextLineStart();
  MoveToLineStart();
  for (int at = GetLineColumn(); at < column && index() < next_line; ++at) {
    SetIndex(GetParagraph().text().NextText(index()));
  }
  if (index() >= next_line && !IsAtParagraphTextStart()) {
    SetIndex(GetParagraph().text().PreviousText(index()));
  }
}

void CDocHandle::GoToAbsLine(int line) {
  Pagination& pagination = document_->pagination();
  CDocHandle walk(*this);
  // Whole paragraphs are skipped as long as they begin before the line; then it goes on line by
  // line.
  for (CParagraph* next = walk.GetParagraph().Next();
       next && pagination.GetFirstLine(*next).abs_line < line; next = next->Next()) {
    walk.MoveTo(*next, 0);
  }
  while (walk.GetAbsLine() < line && walk.MoveLine(true)) {
  }
  while (!walk.IsFirstParagraph() && pagination.GetFirstLine(walk.GetParagraph()).abs_line > line) {
    CParagraph& before = *walk.GetParagraph().Previous();
    walk.MoveTo(before, before.GetTextLength());
    walk.MoveToLineStart();
  }
  while (walk.GetAbsLine() > line && walk.MoveLine(false)) {
  }
  GoTo(walk.GetParagraph(), walk.index());
}

void CDocHandle::GoToPageLine(int page, int line) {
  const int first_line = GetFirstLineOfPage(*document_);
  CDocHandle walk(*this);
  while (walk.GetPage() < page && walk.MoveLine(true)) {
  }
  while (walk.GetPage() > page && walk.MoveLine(false)) {
  }
  while (walk.GetLine() > first_line && walk.MoveLine(false)) {
  }
  while (walk.GetPage() == page && walk.GetLine() < line && walk.MoveLine(true)) {
  }
  // Index items and other commands have no line: they count as that of the text below them.
  for (CDocHandle next(walk); next.IsPrintCommand() && next.MoveLine(true) &&
                              next.GetPage() == walk.GetPage() &&
                              next.GetLine() == walk.GetLine();) {
    walk.GoTo(next.GetParagraph(), next.index());
  }
  GoTo(walk.GetParagraph(), walk.index());
}

}  // namespace quorvex
