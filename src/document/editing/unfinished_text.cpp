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

/// The last letter before the blanks that stand in front of this one.
CDocHandle WordBefore(const CDocHandle& letter) {
  CDocHandle before = LetterBefore(letter);
  while (before.index() >= 0 && before.GetChar() == u' ') before = LetterBefore(before);
  return before;
}

}  // namespace

bool UnfinishedText::Text::Holds(const CParagraph& paragraph, int index) const {
  if (&paragraph != first.paragraph()) return false;
  return is_aside || (index >= first.index() && index <= last.index());
}

bool UnfinishedText::Text::Touches(const CDocHandle& letter) const {
  return Holds(letter.GetParagraph(), letter.index()) || letter == LetterBefore(first) ||
         WordBefore(letter) == last;
}

bool UnfinishedText::Text::IsInWork() const {
  using std::chrono::milliseconds;
  if (is_finished) return false;
  if (Clock::Get().Steady() - time > milliseconds(is_aside ? 10'000 : 2000)) return false;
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
  const CDocHandle letter = LetterBefore(at);
  const bool is_aside = !TakesTestimony(at);
  const bool ends_aside = is_aside && IsOneOf(letter.GetChar(), u")]");
  const auto now = Clock::Get().Steady();
  if (Text* const text = FindLast(user)) {
    const bool is_erased = letter == LetterBefore(text->first);
    if (!is_erased && text->Touches(letter)) {
      // The last letter may have been erased. A peer may also have mended one before it.
      const bool is_last = text->last.IsAtParagraphEnd() || text->last.IsBefore(letter) ||
                           !IsTypedText(text->last.GetTextType());
      // The next live word may use the blank behind it.
      if (is_last) text->last = letter.GetChar() == u' ' ? WordBefore(letter) : letter;
      text->time = now;
      text->is_finished = ends_aside;
      return;
    }
    text->is_finished = true;
    if (is_erased) texts.erase(texts.begin() + (text - texts.data()));
  }
  // Letters that are added to a word or heading which has gone out are a correction of that.
  const CDocHandle before = LetterBefore(letter);
  const bool begins_text = before.index() < 0 || (!is_aside && before.GetChar() == u' ');
  if (letter.index() < 0 || letter.GetChar() == u' ' || !begins_text) return;
  texts.push_back({letter, letter, is_aside, user, now, ends_aside});
}

void UnfinishedText::Finish() {
  if (Text* const text = FindLast({})) text->is_finished = true;
}

void UnfinishedText::OnPeerTyped(CDocHandle at, const std::u16string& user) {
  // When a live word has taken the blank in front of his, he has got another one behind that.
  if (!at.IsAtDocumentEnd() && at.GetPreviousChar() == u' ') {
    at = WordBefore(at);
    at.SetCharIndex(at.index() + 1);
  }
  const CDocHandle letter = LetterBefore(at);
  const Text* const text = FindLast(user);
  const bool goes_on =
      text && (text->Touches(letter) || (text->IsInWork() && text->last.IsBefore(letter)));
  if (goes_on || at.IsAtDocumentEnd() || IsBehindLastWords(letter, !TakesTestimony(at))) {
    OnTyped(at, user);
  }
}

}  // namespace quorvex
