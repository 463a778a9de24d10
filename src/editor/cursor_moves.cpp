#include "editor/cursor_moves.h"

#include <algorithm>
#include <functional>
#include <optional>

#include "core/text/chars.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "document/model/paragraph_label.h"
#include "document/model/word_moves.h"
#include "document/pages/line_numbers.h"
#include "document/pages/pagination.h"
#include "layout/pages/running_paragraphs.h"

namespace quorvex {

namespace {

constexpr std::u16string_view kSentenceMarks = u".?:!\")";

bool IsSentenceMark(const CDocHandle& at) {
  return !at.IsAtParagraphEnd() && kSentenceMarks.find(at.GetChar()) != std::u16string_view::npos;
}

/// Whether there is a blank at the position, or the end of the paragraph.
bool IsGap(const CDocHandle& at) { return at.IsAtParagraphEnd() || at.GetChar() == u' '; }

/// Whether there is punctuation at the position. An apostrophe is a part of its word.
bool IsMark(const CDocHandle& at) {
  return !at.IsAtParagraphEnd() && IsPunctuationChar(at.GetChar()) && !IsWordChar(at.GetChar());
}

/// Decides whether a sentence ends with a mark by looking at what follows. Nothing if it ends;
/// otherwise the place at which it goes on.
std::optional<CDocHandle> FindContinuation(const CDocHandle& mark, bool two_spaces) {
  CDocHandle next(mark);
  next.MoveChars(1);
  if (!next.IsAtParagraphEnd() && (next.GetChar() == u'"' || next.GetChar() == u')')) {
    next.MoveChars(1);
  }
  if (!IsGap(next)) return next;
  if (!two_spaces || next.IsAtParagraphEnd()) return {};
  next.MoveChars(1);
  if (IsGap(next)) return {};
  return next;
}

/// Whether the user's format for the mark puts two blanks behind it.
bool EndsWithTwoSpaces(char16_t mark, const CUserSet& user) {
  const std::string key = {'{', static_cast<char>(mark), '}'};
  const auto format = user.FindValue(SettingsList::kEntryFormat, key);
  return !format || format->find("/>  ") != std::string::npos;
}

// Lines and paragraphs ----------------------------------------------------------------------------

/// Moves to the next line that the window shows. From a hidden line it may also be a hidden one.
bool MoveShownLine(CDocHandle& at, bool down, EditWindow& window) {
  CDocHandle line(at);
  const bool from_hidden = window.IsHidden(at);
  do {
    if (!line.MoveLine(down)) return false;
  } while (!from_hidden && window.IsHidden(line));
  at = line;
  return true;
}

void MoveLines(EditSession& edit, bool down, int count) {
  const int column = edit.GetColumn();
  CDocHandle at(edit.cursor);
  bool moved = false;
  while (count-- > 0 && MoveShownLine(at, down, edit.window())) moved = true;
  if (!moved) return;
  at.MoveToColumn(column);
  edit.PlaceCursor(at);
  edit.KeepColumn(column);
}

void MoveParagraph(EditSession& edit, bool down) {
  CDocHandle at(edit.cursor);
  if (!down && !at.IsAtParagraphTextStart() && !at.IsBeforeParagraphStart()) {
    edit.cursor.MoveToParagraphStart();
    return;
  }
  const int column = edit.GetColumn();
  do {
    if (at.StepParagraph(down)) continue;
    if (!down) return;
    edit.cursor.MoveToParagraphEnd();
    edit.cursor.MoveToColumn(column);
    return;
  } while (edit.window().IsHidden(at));
  if (down) at.MoveToColumn(column);
  edit.PlaceCursor(at);
}

void GoHome(CDocHandle& at) {
  if (at.IsBeforeParagraphStart() || at.IsAtParagraphTextStart()) {
    at.SetBeforeParagraphStart();
  } else {
    at.MoveToLineStart();
  }
}

/// Moves out of a paragraph that the window hides to the next one that it shows or, if there is
/// none, in the other direction. Otherwise the user couldn't see what he types.
void LeaveHidden(CDocHandle& at, bool forward, EditWindow& window) {
  for (const bool direction : {forward, !forward}) {
    CDocHandle shown(at);
    while (window.IsHidden(shown) && shown.StepParagraph(direction)) {
      if (!direction) shown.MoveToParagraphEnd();
    }
    if (window.IsHidden(shown)) continue;
    at = shown;
    return;
  }
}

// Marks -------------------------------------------------------------------------------------------

void MoveToNextMark(CDocHandle& at) {
  while (!IsMark(at) && at.MoveChars(1)) {
  }
  while (!IsOnWord(at) && at.MoveChars(1)) {
  }
}

void MoveToPreviousMark(CDocHandle& at) {
  while (at.MoveChars(-1) && !IsOnWord(at)) {
  }
  while (!IsMark(at) && at.MoveChars(-1)) {
  }
  while (!IsOnWord(at) && at.MoveChars(1)) {
  }
}

// Pages -------------------------------------------------------------------------------------------

void MoveToTopOfPage(CDocHandle& at) {
  while (at.GetLine() > GetFirstLineOfPage(at.GetDocument()) && at.MoveLine(false)) {
  }
  at.MoveToLineStart();
}

/// The number of the page with that name on which the paragraph has text; nothing if there is none.
std::optional<int> FindNamedPage(CEngDoc& document, CParagraph& paragraph, std::string_view name) {
  auto& running = document.Get<RunningParagraphs>();
  const int first = document.pagination().GetFirstLine(paragraph).page;
  const int last = document.pagination().GetPosition(paragraph, paragraph.GetTextLength()).page;
  for (int page = first; page <= last; ++page) {
    const PageName called = page == first ? running.NamePage(CDocHandle(document, paragraph))
                                          : running.NamePage(paragraph, page);
    if (ToUpperCase(called.Whole()) == name || ToUpperCase(called.InRange()) == name) return page;
  }
  return {};
}

/// The nearest paragraph with text for which `is_wanted` holds. It is looked for in the direction
/// in which the page number lies and then in the other one, since page numbers may begin anew.
CParagraph* FindTextOnPage(const CDocHandle& at, int page,
                           const std::function<bool(CParagraph&)>& is_wanted) {
  const bool follows = at.GetPage() <= page;
  for (const bool forward : {follows, !follows}) {
    for (CParagraph* paragraph = &at.GetParagraph(); paragraph;
         paragraph = forward ? paragraph->Next() : paragraph->Previous()) {
      if (CountsOnPage(at.GetDocument(), *paragraph) && is_wanted(*paragraph)) return paragraph;
    }
  }
  return nullptr;
}

/// Goes to a paragraph with text on the page of that name, or else with that number, and returns
/// its number. If there is no such page, goes to the nearest paragraph before the place where it
/// would be.
int ApproachPage(CDocHandle& at, std::string_view name) {
  CEngDoc& document = at.GetDocument();
  Pagination& pagination = document.pagination();
  int page = StringToInt(name.substr(std::min(name.find_first_of("0123456789"), name.size())));
  const auto is_named = [&, capitals = ToUpperCase(name)](CParagraph& paragraph) {
    const std::optional<int> named = FindNamedPage(document, paragraph, capitals);
    page = named.value_or(page);
    return named.has_value();
  };
  const auto has_number = [&](const CParagraph& paragraph) {
    return pagination.GetFirstLine(paragraph).page <= page &&
           pagination.GetPosition(paragraph, paragraph.GetTextLength()).page >= page;
  };
  const CParagraph* text = FindTextOnPage(at, page, is_named);
  if (!text) text = FindTextOnPage(at, page, has_number);
  if (text) {
    at.SetParagraphId(text->GetId());
    at.SetCharIndex(0);
    return page;
  }
  const CParagraph* paragraph = &at.GetParagraph();
  while (paragraph->Next() && pagination.GetFirstLine(*paragraph->Next()).page < page) {
    paragraph = paragraph->Next();
  }
  while (paragraph->Previous() && pagination.GetFirstLine(*paragraph).page > page) {
    paragraph = paragraph->Previous();
  }
  if (paragraph != at.paragraph()) at.SetParagraphId(paragraph->GetId());
  at.MoveToLineStart();
  return page;
}

/// Moves on by one screen: the last line that is shown becomes the first one of the next screen.
void MovePageDown(EditSession& edit) {
  const auto last = edit.window().GetLastLine();
  if (!last || !edit.cursor.IsBefore(*last)) {
    MoveLines(edit, true, edit.window().CountLines());
    return;
  }
  edit.PlaceCursor(*last);
  edit.cursor.MoveToLineStart();
}

std::int64_t GetTimeMs(const CDocHandle& at) { return TimeBytesToMs(at.GetTime().time); }

ScrollWish Move(EditSession& edit, CursorMove move) {
  CDocHandle& cursor = edit.cursor;
  switch (move) {
    case CursorMove::kLeft:
      cursor.MoveChars(-1);
      break;
    case CursorMove::kRight:
      cursor.MoveChars(1);
      break;
    case CursorMove::kWordLeft:
      MoveWord(cursor, false);
      break;
    case CursorMove::kWordRight:
      MoveWord(cursor, true);
      break;
    case CursorMove::kUp:
      MoveLines(edit, false, 1);
      break;
    case CursorMove::kDown:
      MoveLines(edit, true, 1);
      break;
    case CursorMove::kPageUp:
      MoveLines(edit, false, edit.window().CountLines());
      break;
    case CursorMove::kPageDown:
      MovePageDown(edit);
      return ScrollWish::kToTop;
    case CursorMove::kHome:
      GoHome(cursor);
      break;
    case CursorMove::kEnd:
      cursor.MoveToLineEnd();
      break;
    case CursorMove::kParagraphUp:
      MoveParagraph(edit, false);
      break;
    case CursorMove::kParagraphDown:
      MoveParagraph(edit, true);
      break;
    case CursorMove::kNextSentence:
      MoveToNextSentence(cursor, edit.user());
      break;
    case CursorMove::kPreviousSentence:
      MoveToPreviousSentence(cursor);
      break;
    case CursorMove::kNextMark:
      MoveToNextMark(cursor);
      break;
    case CursorMove::kPreviousMark:
      MoveToPreviousMark(cursor);
      break;
    case CursorMove::kTopOfPage:
      edit.PushJumpHistory();
      MoveToTopOfPage(cursor);
      break;
    case CursorMove::kTopOfScreen:
      if (const auto first = edit.window().GetFirstLine()) edit.PlaceCursor(*first);
      break;
    case CursorMove::kBottomOfScreen:
      if (const auto last = edit.window().GetLastLine()) edit.PlaceCursor(*last);
      break;
    case CursorMove::kTopOfJob:
      edit.PushJumpHistory();
      cursor.MoveToDocumentStart();
      return ScrollWish::kToTop;
    case CursorMove::kBottomOfJob:
      edit.PushJumpHistory();
      cursor.MoveToDocumentEnd();
      return ScrollWish::kFollowEnd;
  }
  return ScrollWish::kKeepInSight;
}

}  // namespace

void MoveCursor(EditSession& edit, CursorMove move) {
  edit.Move([&] {
    const CDocHandle before(edit.cursor);
    edit.WishScroll(Move(edit, move));
    if (edit.window().IsHidden(edit.cursor) && !edit.window().IsHidden(before)) {
      LeaveHidden(edit.cursor, before.IsBefore(edit.cursor), edit.window());
    }
  });
  // There the user wants to be behind what is said next, even if a heading is the last paragraph.
  move == CursorMove::kBottomOfJob ? edit.EndTyping() : edit.RestAtLiveEnd();
}

void GoToPageLine(EditSession& edit, std::string_view name, int line) {
  edit.Move([&] {
    edit.PushJumpHistory();
    CDocHandle at(edit.cursor);
    const int page = ApproachPage(at, name);
    at.GoToPageLine(page, GetHalfLine(at.GetDocument(), line));
    if (at.GetPage() < page) at.MoveToDocumentEnd();
    edit.MoveCursorTo(at);
  });
}

void GoToTime(EditSession& edit, std::int64_t milliseconds) {
  edit.Move([&] {
    edit.PushJumpHistory();
    CDocHandle at(edit.cursor);
    at.MoveToLineStart();
    // First by whole paragraphs, as long as they begin before that time; then line by line.
    for (CDocHandle next(at); next.StepParagraph(true) && GetTimeMs(next) < milliseconds;)
      at = next;
    while (GetTimeMs(at) > milliseconds && at.StepParagraph(false)) {
    }
    while (GetTimeMs(at) < milliseconds && at.MoveLine(true)) {
    }
    while (GetTimeMs(at) > milliseconds && at.MoveLine(false)) {
    }
    edit.MoveCursorTo(at);
  });
}

void MoveToNextSentence(CDocHandle& at, const CUserSet& user) {
  if (IsSentenceMark(at)) at.MoveChars(1);
  while (!at.IsAtParagraphEnd() && !IsSentenceMark(at)) {
    at.MoveChars(1);
    if (!IsSentenceMark(at)) continue;
    const auto goes_on = FindContinuation(at, EndsWithTwoSpaces(at.GetChar(), user));
    if (goes_on) at = *goes_on;
  }
  MoveWord(at, true);
  if (at.IsAtParagraphEnd() && !at.IsAtParagraphTextStart()) at.MoveChars(1);
  at.SkipToTextChar();
}

void MoveToPreviousSentence(CDocHandle& at) {
  MoveWord(at, false);
  // If that was the end of the previous paragraph, it goes on to its last word.
  if (at.IsAtParagraphEnd() && !at.IsAtParagraphTextStart()) MoveWord(at, false);
  while (!at.IsAtParagraphTextStart() && !at.IsBeforeParagraphStart() && !IsSentenceMark(at)) {
    at.MoveChars(-1);
    const bool goes_on = IsSentenceMark(at) && FindContinuation(at, true);
    if (goes_on && !at.IsAtParagraphTextStart()) at.MoveChars(-1);
  }
  if (!IsOnWord(at)) MoveWord(at, true);
}

}  // namespace quorvex
