#include "document/editing/unfinished_text.h"

#include <algorithm>

#include "core/text/chars.h"
#include "core/time/clock.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/recent_strokes.h"
#include "document/editing/typing_gap.h"
#include "document/model/text_codes.h"

namespace quorvex {

namespace {

/// Whether all that stands behind the letter was said while a peer has typed the last keys, or
/// since he has begun a heading.
bool IsBehindLastWords(const CDocHandle& letter, bool is_aside) {
  using std::chrono::seconds;
  const CParagraph& paragraph = letter.GetParagraph();
  int strokes = letter.GetDocument().Get<RecentStrokes>().Count(seconds(is_aside ? 30 : 2));
  strokes -= paragraph.CountEntries() - paragraph.GetStrokeNumberAt(letter.index()).end();
  for (const CParagraph* next = paragraph.Next(); next && strokes >= 0; next = next->Next()) {
    strokes -= next->CountEntries();
  }
  return strokes >= 0;
}

/// The letter or, if that is a blank, the last one before it.
CDocHandle BackOverBlanks(CDocHandle letter) {
  while (letter.index() >= 0 && letter.GetChar() == u' ') letter = LetterBefore(letter);
  return letter;
}

bool IsTyped(const CDocHandle& letter) {
  return !letter.IsAtParagraphEnd() && IsTypedText(letter.GetTextType());
}

}  // namespace

bool UnfinishedText::Text::IsGone() const { return !IsTyped(first) || first.GetChar() == u' '; }

bool UnfinishedText::Text::IsParagraph() const {
  const CParagraph& paragraph = first.GetParagraph();
  if (BackOverBlanks(LetterBefore(first)).index() >= 0) return false;
  CDocHandle end(first);
  end.MoveToParagraphEnd();
  // Somebody may still speak there, or its label has gone out.
  if (TakesTestimony(end) && !(paragraph.Next() && lacks_head)) return false;
  for (int i = first.index(); i < paragraph.GetTextLength(); i = paragraph.text().NextText(i)) {
    if (!IsWordChar(paragraph.GetCharAt(i))) continue;
    if (IsStrokeText(paragraph.GetRunAttributesAt(i).type)) return false;
  }
  return true;
}

CDocHandle UnfinishedText::Text::FindLast() const {
  CDocHandle last(first);
  const CParagraph& paragraph = first.GetParagraph();
  for (int i = first.index(); i < paragraph.GetTextLength(); i = paragraph.text().NextText(i)) {
    if (paragraph.GetCharAt(i) == u' ') continue;
    if (!IsTypedText(paragraph.GetRunAttributesAt(i).type)) break;
    last.SetCharIndex(i);
  }
  return last;
}

bool UnfinishedText::Text::IsInWork(bool others_speak) const {
  using std::chrono::milliseconds;
  if (is_finished) return false;
  const bool is_aside = IsOpeningBracket(first.GetChar()) || IsParagraph();
  const milliseconds in_word(others_speak ? 500 : 2000);
  if (Clock::Get().Steady() - time > (is_aside ? milliseconds(10'000) : in_word)) return false;
  // Whoever types a word herself and writes on has finished it.
  const RecentStrokes& strokes = first.GetDocument().Get<RecentStrokes>();
  return !user.empty() || !strokes.MayFollow(time, milliseconds(is_aside ? 1000 : 300));
}

UnfinishedText::Text* UnfinishedText::FindLast(const std::u16string& user) {
  const auto last = std::ranges::find(texts.rbegin(), texts.rend(), user, &Text::user);
  return last == texts.rend() ? nullptr : &*last;
}

void UnfinishedText::OnTyped(const CDocHandle& at, const std::u16string& user) {
  if (at.GetDocument().GetAirMark() == AirMark::kOffAir) return;
  std::erase_if(texts, [](const Text& text) { return text.IsGone(); });
  const CDocHandle letter = BackOverBlanks(LetterBefore(at));
  const auto now = Clock::Get().Steady();
  const bool is_closed = IsClosingBracket(letter.GetChar());
  if (Text* const text = FindLast(user)) {
    if (letter.IsAtOrAfter(text->first) && letter.IsAtOrBefore(text->FindLast())) {
      if (!text->IsInWork(true)) begun.push_back(letter);
      text->time = now;
      text->is_finished = is_closed;
      return;
    }
    text->is_finished = true;
  }
  // Letters that are added to a word which has gone out are a correction of that. Marks go out with
  // the next live word.
  const CDocHandle before = LetterBefore(letter);
  const bool begins_text =
      before.index() < 0 || before.GetChar() == u' ' || IsOpeningBracket(letter.GetChar());
  if (letter != LetterBefore(at) || letter.index() < 0 || !begins_text) return;
  texts.push_back({letter, user, now, is_closed});
  begun.push_back(letter);
}

void UnfinishedText::Finish() {
  if (Text* const text = FindLast({})) text->is_finished = true;
}

void UnfinishedText::OnPeerTyped(CDocHandle at, const std::u16string& user) {
  // When a live word has taken the blank in front of his, he has got another one behind that.
  if (!at.IsAtDocumentEnd() && at.GetPreviousChar() == u' ') {
    at = BackOverBlanks(LetterBefore(at));
    at.SetCharIndex(at.index() + 1);
  }
  const CDocHandle letter = LetterBefore(at);
  const Text* const text = FindLast(user);
  const bool goes_on = text && letter.IsAtOrAfter(text->first) &&
                       (text->IsInWork() || letter.IsAtOrBefore(text->FindLast()));
  if (goes_on || at.IsAtDocumentEnd() || IsBehindLastWords(letter, !TakesTestimony(at))) {
    OnTyped(at, user);
  }
}

}  // namespace quorvex
