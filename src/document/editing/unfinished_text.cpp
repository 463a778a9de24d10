#include "document/editing/unfinished_text.h"

#include <algorithm>

#include "core/text/chars.h"
#include "core/time/clock.h"
#include "document/editing/edit_places.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/recent_strokes.h"
#include "document/editing/typing_gap.h"
#include "document/model/text_codes.h"

namespace quorvex {

namespace {

/// The letter or, if that is a blank, the last one before it.
CDocHandle BackOverBlanks(CDocHandle letter) {
  while (letter.index() >= 0 && letter.GetChar() == u' ') letter = LetterBefore(letter);
  return letter;
}

bool BeginsText(const CDocHandle& letter) {
  const CDocHandle before = LetterBefore(letter);
  return letter.GetChar() != u' ' &&
         (before.index() < 0 || before.GetChar() == u' ' || IsOpeningBracket(letter.GetChar()));
}

bool IsTyped(const CDocHandle& letter) {
  return !letter.IsAtParagraphEnd() && IsTypedText(letter.GetTextType());
}

CDocHandle FindStartOfWord(CDocHandle letter) {
  while (!BeginsText(letter)) letter = LetterBefore(letter);
  return letter;
}

/// Whether a typed word ends with this letter. Half of it may have gone out while its writer was
/// looking for the rest.
bool GoesOnWithTypedWord(const CDocHandle& last) {
  if (last.index() < 0 || !IsWordChar(last.GetChar())) return false;
  const CodedText& text = last.GetParagraph().text();
  const int next = text.NextText(last.index());
  if (next < text.size() && IsWordChar(text.At(next))) return false;
  for (CDocHandle at(last);; at = LetterBefore(at)) {
    if (!IsTyped(at)) return false;
    if (BeginsText(at)) return true;
  }
}

}  // namespace

bool UnfinishedText::Text::IsGone() const {
  CDocHandle letter(first);
  letter.SkipToTextChar();  // codes may be all that is left
  return letter.IsAtParagraphEnd() || first.GetChar() == u' ' || !(mends_word || IsTyped(first));
}

bool UnfinishedText::Text::IsParagraph() const {
  const CParagraph& paragraph = first.GetParagraph();
  if (BackOverBlanks(LetterBefore(first)).index() >= 0) return false;
  CDocHandle end(first);
  end.MoveToParagraphEnd();
  // Somebody may still speak there.
  if (TakesTestimony(end)) return false;
  for (int i = first.index(); i < paragraph.GetTextLength(); i = paragraph.text().NextText(i)) {
    if (!IsWordChar(paragraph.GetCharAt(i))) continue;
    if (IsStrokeText(paragraph.GetRunAttributesAt(i).type)) return false;
  }
  return true;
}

CDocHandle UnfinishedText::Text::FindLast() const {
  CDocHandle end(first);
  const CParagraph& paragraph = first.GetParagraph();
  const int limit = last.paragraph() == &paragraph ? last.index() : paragraph.GetTextLength();
  bool joins_word = false, is_mended = mends_word;
  for (int i = first.index(); i < paragraph.GetTextLength(); i = paragraph.text().NextText(i)) {
    const char16_t letter = paragraph.GetCharAt(i);
    is_mended &= letter != u' ';
    if (is_mended) {  // whoever has written its letters, but for the marks behind it
      joins_word = IsWordChar(letter);
      if (i <= limit || joins_word) end.SetCharIndex(i);
      continue;
    }
    joins_word &= IsWordChar(letter);  // a stroke may have written the ending
    if (i > limit && !joins_word) break;
    if (letter == u' ') continue;
    const bool is_its_mark = i <= limit && IsClosingPunctuation(letter);
    if (!joins_word && !is_its_mark && !IsTypedText(paragraph.GetRunAttributesAt(i).type)) break;
    joins_word = IsWordChar(letter);
    end.SetCharIndex(i);
  }
  return end;
}

bool UnfinishedText::Text::Takes(const CDocHandle& from, const CDocHandle& to,
                                 const std::u16string& typist, bool is_live) const {
  if (!to.IsAtOrAfter(first)) return false;
  const CDocHandle end = FindLast();
  if (to.IsAtOrBefore(end)) return true;
  if (may_be_sent) return false;  // what follows that word has not gone out
  // Another one can only go on with its last word, as can who has gone back there: behind it he
  // changes what was said since.
  const CDocHandle before = LetterBefore(from);
  const CDocHandle joined = is_live && typist == user ? BackOverBlanks(before) : before;
  return joined.IsAtOrAfter(first) && joined.IsAtOrBefore(end);
}

bool UnfinishedText::Text::IsInWork(bool others_speak) const {
  using std::chrono::milliseconds;
  const auto rest = Clock::Get().Steady() - time;
  // Who has pressed Return behind a heading types its next line at once, or none.
  const bool may_go_on = !is_finished || (rest <= milliseconds(2000) && IsParagraph() &&
                                          !IsClosingBracket(FindLast().GetChar()));
  if (!may_go_on) return false;
  const bool is_aside = IsOpeningBracket(first.GetChar()) || IsParagraph();
  const milliseconds in_word(others_speak ? 500 : 2000);
  const CParagraph& paragraph = first.GetParagraph();
  const bool is_mended =
      mends_word && first.GetDocument().Get<EditPlaces>().IsInWork(
                        paragraph, first.index(), paragraph.text().NextText(FindLast().index()));
  if (!is_mended && rest > (is_aside ? milliseconds(10'000) : in_word)) return false;
  // Whoever types a word herself and writes on has finished it.
  const RecentStrokes& strokes = first.GetDocument().Get<RecentStrokes>();
  return !user.empty() || is_of_colleague ||
         !strokes.MayFollow(time, milliseconds(is_aside || mends_word ? 1000 : 300));
}

UnfinishedText::Text* UnfinishedText::FindLast(const std::u16string& user) {
  const auto last = std::ranges::find(texts.rbegin(), texts.rend(), user, &Text::user);
  return last == texts.rend() ? nullptr : &*last;
}

void UnfinishedText::OnTyped(const CDocHandle& start, const CDocHandle& end,
                             const std::u16string& user, bool is_live) {
  const CDocHandle last = BackOverBlanks(LetterBefore(end));
  if (last.GetParagraph().air().At(last.index()) == AirMark::kOffAir) return;  // nobody gets it
  std::erase_if(texts, [](const Text& text) { return text.IsGone(); });
  const auto now = Clock::Get().Steady();
  const RecentStrokes& strokes = end.GetDocument().Get<RecentStrokes>();
  const bool follows_stroke = strokes.CountUnseen({}) > 0;  // too soon for the same hand
  const bool is_closed = IsClosingBracket(last.GetChar());
  CDocHandle first(start);
  first.SkipToTextChar();
  while (first.IsAtOrBefore(last) && first.GetChar() == u' ') first.MoveChars(1);
  const AirMark mark = end.GetDocument().GetAirMark();
  const auto text = std::ranges::find_if(texts.rbegin(), texts.rend(), [&](const Text& each) {
    const bool was_switched = each.mark != AirMark::kUnknown && !each.mark.IsSameAs(mark);
    return !(was_switched && BeginsText(last)) && each.Takes(first, last, user, is_live);
  });
  Text* const earlier = FindLast(user);
  if (earlier && (text == texts.rend() || earlier != &*text)) {
    earlier->is_finished = true;
    earlier->time = {};
  }
  if (text != texts.rend()) {
    if (!text->may_be_sent && !text->IsInWork(true)) begun.push_back(last);
    const CDocHandle until = text->FindLast();
    // A blank may part it from letters of a stroke, which were one word with his until now.
    const bool parts_word = until.IsBefore(text->last) && end.IsAtOrBefore(text->last) &&
                            end.GetChar() != u' ' && !IsTyped(end);
    text->last = until.IsBefore(last) ? last : until;
    text->is_of_colleague |= follows_stroke || strokes.IsOfOtherHand(text->time);
    text->time = now;
    text->is_finished = is_closed || (text->may_be_sent && !first.IsAtOrBefore(last));
    if (parts_word) {
      const bool may_be_sent = text->may_be_sent;
      if (is_live) text->may_be_sent &= !IsTyped(text->first);  // that one is new
      texts.push_back({.first = end,
                       .last = end,
                       .user = user,
                       .is_finished = true,
                       .mends_word = true,
                       .may_be_sent = may_be_sent});
    }
    return;
  }
  // Blanks and marks go out with the next live word.
  if (!first.IsAtOrBefore(last)) return;
  while (first.IsAtOrBefore(last) && !BeginsText(first)) first.MoveChars(1);
  const bool goes_on = is_live && !first.IsAtOrBefore(last) && GoesOnWithTypedWord(last);
  if (goes_on) {
    first = FindStartOfWord(last);
  } else if (!first.IsAtOrBefore(last)) {
    return BeginMending(last, user);
  }
  texts.push_back({first, last, user, now, is_closed});
  texts.back().last = texts.back().FindLast();
  texts.back().may_be_sent = !is_live || !IsTyped(texts.back().last);
  texts.back().mark = mark;
  texts.back().is_of_colleague = follows_stroke;
  if (is_live && mark != AirMark::kOffAir) begun.push_back(first);
}

/// Notes that somebody has changed a letter of a word that strokes have written, or the one behind
/// it.
void UnfinishedText::BeginMending(const CDocHandle& last, const std::u16string& user) {
  if (last.index() < 0 || !IsWordChar(last.GetChar())) return;
  const CDocHandle first = FindStartOfWord(last);
  texts.push_back({.first = first,
                   .last = last,
                   .user = user,
                   .time = Clock::Get().Steady(),
                   .mends_word = true,
                   .may_be_sent = true});
  texts.back().last = texts.back().FindLast();
}

UnfinishedText::Text* UnfinishedText::FindBegunAt(const CDocHandle& first) {
  const auto text = std::ranges::find(texts, first, &Text::first);
  return text == texts.end() ? nullptr : &*text;
}

void UnfinishedText::OnCursorMoved(const CDocHandle& at, const std::u16string& user) {
  at.GetDocument().Get<EditPlaces>().OnCursorMoved(at, user);
  Text* const text = FindLast(user);
  if (!text || text->IsGone()) return;
  if (user.empty() && at.IsAtDocumentEnd()) {
    text->is_finished = true;
    text->time = {};
  } else if (at.IsAtOrAfter(text->first) && LetterBefore(at).IsAtOrBefore(text->FindLast())) {
    text->time = Clock::Get().Steady();
  }
}

void UnfinishedText::EndLine() {
  Text* const text = FindLast({});
  if (!text) return;
  text->is_finished = true;
  // Nothing but a question follows a by-line.
  const bool is_by_line = text->FindLast().GetChar() == u':';
  text->time = is_by_line ? std::chrono::steady_clock::time_point() : Clock::Get().Steady();
}

}  // namespace quorvex
