#include "editor/typing/live_typing.h"

#include <algorithm>
#include <chrono>
#include <optional>
#include <string>

#include "core/text/chars.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/recent_strokes.h"
#include "document/editing/text_edit.h"
#include "document/editing/typing_gap.h"
#include "document/editing/unfinished_text.h"
#include "document/model/formats.h"
#include "document/model/word_moves.h"
#include "editor/paragraph_styles.h"
#include "editor/typing/seen_end.h"
#include "editor/typing/typing_together.h"

namespace quorvex {
namespace {

/// Letters that follow each other this slowly are still one word.
constexpr std::chrono::milliseconds kPauseInWord{2000};
/// Whoever begins a word after a longer pause means the end as it is now.
constexpr std::chrono::milliseconds kPauseBetweenWords{1000};
/// Whoever has typed a heading this recently means it also when he has scrolled on.
constexpr std::chrono::seconds kHeadingInMind{10};

/// Where the user has typed or erased last.
struct TypingPlace {
  explicit TypingPlace(EditSession&) {}

  std::optional<StayingPosition> at;
  /// The paragraph that it was in then, which may have gone since.
  const CParagraph* paragraph = nullptr;
  bool is_live = false;          ///< the cursor was at the end of the transcript
  bool was_live = false;         ///< it was when the user began to type in this paragraph
  bool began_paragraph = false;  ///< nothing stood before the place
  /// The letter before a word that he has erased, while he has typed nothing in its place.
  std::optional<EndOfText> before_erased;
  char16_t character = 0;            ///< the character before the place
  std::optional<CDocHandle> letter;  ///< the same: others may write between it and the place
  std::optional<CDocHandle> last;    ///< the transcript's last letter then
  std::chrono::steady_clock::time_point time;
};

CDocHandle FindLastLetter(CEngDoc& document) {
  CDocHandle end(document);
  end.MoveToDocumentEnd();
  return LetterBefore(end);
}

/// Whether the position is still behind what the user has just typed: a delete stroke may have
/// taken that away, or written it elsewhere.
bool IsBehindTyped(const EditSession& edit, char16_t character, const CDocHandle& at) {
  if (at.IsAtParagraphTextStart() || at.GetPreviousChar() != character) return false;
  const std::u16string before = at.GetParagraph().GetPlainText(0, at.GetCharIndex());
  return ToLowerW(before).ends_with(ToLowerW(edit.typing.word));
}

/// Where the erased text behind a letter has stood, whatever strokes have written there since.
CDocHandle FindErased(const CDocHandle& letter, bool has_blank) {
  CDocHandle at(letter);
  letter.index() < 0 ? at.MoveToParagraphStart()
                     : at.SetIndex(at.GetParagraph().text().NextText(letter.index()));
  at.SkipToTextChar();
  if (has_blank && at.GetChar() == u' ') at.MoveChars(1);
  return at;
}

/// Moves the place back behind what the user has typed, if words of others have pushed it away.
void FollowTyped(const EditSession& edit, TypingPlace& place) {
  if (place.before_erased) {
    place.at.emplace(FindErased(*place.before_erased, place.character == u' '));
    return;
  }
  if (!place.letter) return;
  CDocHandle behind(*place.letter);
  behind.SetIndex(behind.GetParagraph().text().NextText(std::max(behind.index(), 0)));
  const bool is_pushed = behind.IsBefore(*place.at);
  if (is_pushed && IsBehindTyped(edit, place.character, behind)) place.at.emplace(behind);
}

/// Whether the paragraph of the next speaker, in which the user has typed nothing yet but a blank
/// or Return, waits for its first word again. The place is behind the words above it then.
bool HasLostParagraph(const EditSession& edit, const TypingPlace& place) {
  return !place.before_erased && place.at->paragraph() != place.paragraph &&
         (place.began_paragraph || !IsBehindTyped(edit, place.character, *place.at));
}

/// Whether the position is at the end of a heading, "(Pause.)" or the like.
bool IsAtEndOfAside(CDocHandle at) {
  at.SkipToTextChar();  // a mark for the sentence before it has left its stroke there
  return at.GetDocument().TakesLiveStrokes() && !at.IsPrintCommand() && at.IsAtParagraphEnd() &&
         !TakesTestimony(at);
}

/// Whether the user is typing one at the live end, and hasn't lost sight of it. What people say
/// meanwhile goes on behind it, in a paragraph of its own.
bool IsInAside(const EditSession& edit, const TypingPlace& place) {
  if (!place.is_live || !place.at || !place.at->paragraph()) return false;
  if (!IsAtEndOfAside(*place.at)) return false;
  if (Clock::Get().Steady() - place.time <= kHeadingInMind) return true;
  const std::optional<CDocHandle> first_line = edit.window().GetFirstLine();
  return !first_line || first_line->IsAtOrBefore(*place.at);
}

/// Whether the cursor is in the paragraph that the user has begun at the live end and, since then,
/// mended.
bool IsBackInOwnParagraph(const EditSession& edit, const TypingPlace& place) {
  return place.was_live && place.at && place.at->paragraph() == edit.cursor.paragraph();
}

/// Whether the cursor belongs to the live end. A guest's copy may get paragraphs behind it that the
/// host has in front of his.
bool IsAtLiveEnd(const EditSession& edit, const TypingPlace& place) {
  return edit.cursor.IsAtDocumentEnd() || (edit.typing.is_typist_here && place.is_live);
}

/// Moves the cursor back to where the user types, which live text has pushed it away from.
void ReturnToTypingPlace(EditSession& edit, const TypingPlace& place) {
  CDocHandle& cursor = edit.cursor;
  const CDocHandle at(*place.at);
  if (IsInAside(edit, place)) return edit.PlaceCursor(at);
  const bool is_whole = IsBehindTyped(edit, place.character, at);
  // A typed blank goes when the paragraph ends behind it, or with the word before it that a delete
  // stroke takes back. The word after it brings it back.
  const bool lacks_blank = !is_whole && place.character == u' ' && !at.IsAtParagraphTextStart();
  if (!is_whole && !lacks_blank && !place.before_erased) return;
  edit.PlaceCursor(at);
  if (lacks_blank) edit.Type([&] { InsertTypedText(cursor, u" ", kTypedText); });

  // Live text has used the typed blank as its own, so another one is typed.
  CDocHandle next(cursor);
  next.SkipToTextChar();
  const bool parts_words = place.character == u' ' || at.IsAtParagraphTextStart();
  if (!parts_words || !IsWordChar(next.GetChar())) return;
  edit.Type([&] {
    InsertTypedText(cursor, u" ", kTypedText);
    cursor.MoveChars(-1);
  });
}

/// Whether the paragraph behind the one in which the user types is that of a speaker whom a stroke
/// has named, and who hasn't said anything yet.
bool AwaitsNextSpeaker(const StayingPosition& at) {
  CDocHandle end(at);
  end.MoveToDocumentEnd();
  return end.IsAtParagraphTextStart() && end.GetParagraphStrokes() > 0 &&
         end.GetParagraph().Previous() == at.paragraph();
}

/// Whether a key belongs to what was typed last, whatever has been written since. `in_word`: it
/// types another letter or corrects one.
bool GoesOnTyping(EditSession& edit, bool in_word) {
  if (!edit.typing.is_typist_here) return false;
  const TypingPlace& place = edit.Get<TypingPlace>();
  if (HasLostParagraph(edit, place)) return false;
  // Nobody leaves a heading or "(Exhibit 5 marked.)" by thinking about it.
  if (IsInAside(edit, place) && !IsClosingBracket(place.character)) return true;
  if (edit.typing.begins_line) return false;
  const RecentStrokes& recent = edit.document().Get<RecentStrokes>();
  const auto pause = Clock::Get().Steady() - place.time;
  if (place.before_erased) {  // he may think about another word as long as he likes
    if (pause <= kPauseInMending) return true;
  } else {
    // Behind a Return there's nothing yet to go on with.
    if (place.at->IsAtParagraphTextStart()) return false;
    const bool is_one_word = in_word && IsWordChar(place.character);
    const auto longest = is_one_word ? kPauseInWord : kPauseBetweenWords;
    // While nobody speaks on, a pause ends nothing. The last stroke may still wait for the next.
    const bool speaks_on =
        recent.MayFollow(place.time, {}) || place.last != FindLastLetter(edit.document());
    if (pause > longest && speaks_on && !AwaitsNextSpeaker(*place.at)) return false;
  }
  return edit.document().IsSessionGuest() || !recent.MayBeOfTypist(place.time);
}

/// Where the user has erased the last word, if somebody else speaks by now. None if the same one
/// speaks on, whom a paragraph there would cut in two.
std::optional<CDocHandle> FindErasedBeforeSpeaker(EditSession& edit) {
  if (!edit.Get<TypingPlace>().before_erased || !edit.cursor.IsAtDocumentEnd()) return {};
  edit.TakeInWaitingWords();
  const CDocHandle erased = GetCaretPlace(edit);
  CDocHandle rest(erased);
  while (!rest.IsAtParagraphEnd() && !IsWordChar(rest.GetChar())) rest.MoveChars(1);
  if (!rest.IsAtParagraphEnd() || rest.IsAtDocumentEnd()) return {};
  return erased;
}

bool IsTypingInAside(EditSession& edit) {
  return IsAtLiveEnd(edit, edit.Get<TypingPlace>()) && GoesOnTyping(edit, true) &&
         IsInAside(edit, edit.Get<TypingPlace>());
}

/// Whether a key or command that types nothing means the live end again, since Return was pressed
/// behind the heading some time ago.
bool HasLeftAside(EditSession& edit) {
  return edit.typing.begins_line &&
         Clock::Get().Steady() - edit.Get<TypingPlace>().time > kPauseInWord;
}

void FindPlace(EditSession& edit, bool in_word) {
  if (HasLeftAside(edit)) edit.EndTyping();
  TypingPlace& place = edit.Get<TypingPlace>();
  FollowTyped(edit, place);
  if (edit.IsResting()) {  // he mends the word that he has clicked on, and belongs to the live end
    edit.TakeInWaitingWords();
    place.is_live = true;
    return;
  }
  const bool goes_on = GoesOnTyping(edit, in_word);
  place.is_live = IsAtLiveEnd(edit, place);
  if (place.is_live && !edit.cursor.IsAtDocumentEnd()) edit.cursor.MoveToDocumentEnd();
  if (goes_on) {
    if (place.is_live && !edit.block.Exists()) ReturnToTypingPlace(edit, place);
  } else if (edit.block.IsEmpty() && edit.cursor.IsAtDocumentEnd()) {
    StayBehindLiveText(edit);
    edit.TakeInWaitingWords();
  }
}

bool IsWithinWord(const CDocHandle& at) { return IsOnWord(at) && IsWordChar(at.GetPreviousChar()); }

void NotePlace(EditSession& edit) {
  NoteOwnLetter(edit);
  CDocHandle& cursor = edit.cursor;
  TypingPlace& place = edit.Get<TypingPlace>();
  place.was_live = place.is_live || IsBackInOwnParagraph(edit, place);
  place.at.emplace(cursor);
  place.paragraph = cursor.paragraph();
  place.began_paragraph = cursor.IsAtParagraphTextStart();
  place.character = cursor.GetPreviousChar();
  place.letter = LetterBefore(cursor);
  place.last = FindLastLetter(edit.document());
  place.before_erased.reset();
  place.time = Clock::Get().Steady();
  edit.typing.is_typist_here = true;
  cursor.SetStaysAtEnd(false);
  if (!place.is_live) return;
  NoteLastWord(edit);
  if (cursor.IsAtDocumentEnd()) return;
  // He may go on with the rest of a word that he mends from within.
  IsWithinWord(cursor) ? cursor.SetStaysAtEnd(true) : cursor.MoveToDocumentEnd();
  edit.Show();
}

/// What is typed next takes the place of what the user has just erased.
void NoteErased(EditSession& edit) {
  TypingPlace& place = edit.Get<TypingPlace>();
  CDocHandle letter = LetterBefore(*place.at);
  while (letter.index() >= 0 && letter.GetChar() == u' ') letter = LetterBefore(letter);
  place.before_erased.emplace(letter);
}

/// What is typed next belongs where the cursor is now, whatever is said meanwhile.
void NoteLivePlace(EditSession& edit) {
  if (edit.block.Exists()) return;
  edit.Get<TypingPlace>().is_live = true;
  NotePlace(edit);
}

/// Tells those who send text to the outputs, here or at the host.
void TellOfTyping(const CDocHandle& at, bool is_live) {
  CEngDoc& document = at.GetDocument();
  if (document.IsRealtimeAttached()) {
    document.Get<UnfinishedText>().OnTyped(LetterBefore(at), at, {}, is_live);
  } else if (SessionSink* const session = document.GetSendingSession(); session && is_live) {
    session->OnTypedLive(at.GetParagraph());
  }
}

}  // namespace

void FindTypingPlace(EditSession& edit) {
  ReturnBehindOwnLetter(edit);
  const bool mends = edit.IsResting();
  FindPlace(edit, true);
  if (edit.typing.is_typist_here) return;
  const bool is_at_end = edit.block.IsEmpty() && edit.cursor.IsAtDocumentEnd();
  GoBackToSeenEnd(edit);
  if (!mends && is_at_end) GoBackOverNewParagraph(edit);
}

void FindTypingPlace(EditSession& edit, char16_t character) {
  ReturnBehindOwnLetter(edit);
  const bool was_typist_here = edit.typing.is_typist_here;
  if (IsOpeningBracket(character)) BeginRemarkBehindReturn(edit);
  BeginLineBehindAside(edit);
  const CDocHandle& cursor = edit.cursor;
  TypingPlace& place = edit.Get<TypingPlace>();
  const bool is_behind_others = IsBehindWordOfOthers(edit);
  const int seen = cursor.GetParagraphId();
  FindPlace(edit, IsWordChar(character));
  if (!edit.block.IsEmpty()) return;  // it takes the place of that, wherever the cursor is by now
  // The next speaker's label shows only now: the user may mean him if he may have written it.
  const bool means_words_before = cursor.GetParagraphId() != seen &&
                                  (IsOneOf(character, u" .,?;:!") || !StandsBehindLetter(edit));
  const bool has_gone_back =
      !edit.typing.is_typist_here &&
      (GoBackOverOthersAside(edit) || (means_words_before && GoBackOverNewParagraph(edit)));
  const bool is_at_end = has_gone_back || cursor.IsAtDocumentEnd();
  const bool is_behind_typed =
      edit.typing.is_typist_here && (LetterBefore(cursor) == LetterBefore(*place.at) ||
                                     IsBehindTyped(edit, place.character, cursor));
  const char16_t before = cursor.GetPreviousChar();
  const bool is_open = !IsWordChar(before) && !IsOneOf(before, u".,?;:!");
  const bool goes_on = was_typist_here ? is_behind_typed : is_open || StandsBehindLetter(edit);
  // Whoever begins a word can't know that another one has come in front of it.
  const bool is_parted = cursor.IsAtParagraphTextStart() || cursor.GetPreviousChar() == u' ';
  if (is_parted || !(IsWordChar(character) || IsOpeningBracket(character))) return;
  if (!is_behind_others && (goes_on || !is_at_end)) return;
  edit.Type([&] { InsertTypedText(edit.cursor, u" ", kTypedText); });
}

bool GoesOnBehindLetter(EditSession& edit) {
  if (!edit.typing.is_typist_here) return StandsBehindLetter(edit);
  return LetterBefore(edit.cursor) == LetterBefore(*edit.Get<TypingPlace>().at);
}

void NoteStandingPlace(EditSession& edit) { NoteSeenEnd(edit); }

void NoteTypingPlace(EditSession& edit) {
  TypingPlace& place = edit.Get<TypingPlace>();
  place.is_live |= edit.cursor.IsAtDocumentEnd();  // he may have replaced the last words
  const bool is_live = place.is_live && !IsWithinWord(edit.cursor);
  TellOfTyping(edit.cursor, is_live);
  NotePlace(edit);
}

void NoteErasedPlace(EditSession& edit) {
  NoteTypingPlace(edit);
  // Who takes back a slip goes on with his own word.
  if (edit.typing.word.empty()) NoteErased(edit);
}

CDocHandle GetCaretPlace(EditSession& edit) {
  TypingPlace& place = edit.Get<TypingPlace>();
  FollowTyped(edit, place);
  const bool types = IsAtLiveEnd(edit, place) && GoesOnTyping(edit, true) &&
                     (IsInAside(edit, place) || place.before_erased ||
                      IsBehindTyped(edit, place.character, *place.at));
  return types ? CDocHandle(*place.at) : edit.cursor;
}

bool GoBackToAside(EditSession& edit) {
  if (HasLeftAside(edit) || !IsTypingInAside(edit)) return false;
  edit.cursor = *edit.Get<TypingPlace>().at;
  return true;
}

bool GoBackToErasedWord(EditSession& edit) {
  const std::optional<CDocHandle> erased = FindErasedBeforeSpeaker(edit);
  if (erased) edit.cursor = *erased;
  return erased.has_value();
}

bool PressReturnInAside(EditSession& edit) {
  TypingPlace& place = edit.Get<TypingPlace>();
  const bool is_typing_there = edit.typing.is_typist_here && place.is_live;
  if (!is_typing_there && IsBackInOwnParagraph(edit, place)) TypeOnInAside(edit);
  const bool is_there =
      edit.typing.is_typist_here && !edit.typing.begins_line &&
      ((IsAtLiveEnd(edit, place) && IsInAside(edit, place)) || FindErasedBeforeSpeaker(edit));
  if (!is_there) return IsTypingInAside(edit);
  edit.typing.begins_line = true;
  edit.document().Get<UnfinishedText>().EndLine();
  place.time = Clock::Get().Steady();
  return true;
}

void BeginLineBehindAside(EditSession& edit) {
  if (!edit.typing.begins_line) return;
  const StayingPosition& place = *edit.Get<TypingPlace>().at;
  if (!IsTypingInAside(edit)) {
    edit.TakeInWaitingWords();
    const bool is_last = edit.Get<TypingPlace>().before_erased ||
                         place.paragraph() == &edit.document().GetLastParagraph();
    return is_last ? ChangeParagraphStyle(edit, kContinuationStyle) : edit.EndTyping();
  }
  const CDocHandle aside(place);
  edit.typing.begins_line = false;
  // What is said stands in neither of these formats.
  const CEngDoc& document = edit.document();
  const int usual = edit.user().settings.document.default_pgh;
  const bool has_speakers = IsForTestimony(document, FindContinuationFormat(aside));
  const bool takes_usual = has_speakers && !IsForTestimony(document, usual);
  ChangeParagraphStyle(edit, takes_usual ? usual : aside.GetParagraphFormat());
}

void NoteBegunParagraph(EditSession& edit) {
  NoteTypingPlace(edit);
  edit.typing.is_behind_return = edit.document().TakesLiveStrokes();
}

void BeginRemarkBehindReturn(EditSession& edit) {
  const TypingPlace& place = edit.Get<TypingPlace>();
  const bool is_behind_remark = edit.typing.begins_line && !IsTypingInAside(edit);
  const bool is_behind_words = edit.typing.is_behind_return && place.began_paragraph;
  if (!is_behind_remark && !is_behind_words) return;
  edit.TakeInWaitingWords();
  CDocHandle at(*place.at);
  at.SkipToTextChar();  // a mark for the sentence before it has left its stroke there
  // Later on he sees what people say there as the paragraph that he has begun.
  const bool is_seen = Clock::Get().Steady() - place.time > kPauseInMending;
  if (!at.IsAtDocumentEnd()) {
    if (is_seen) return;
    // The next speaker's paragraph may have been written anew below the place.
    if (at.IsAtParagraphTextStart() && !at.StepParagraph(false)) return;
    at.MoveToParagraphEnd();
  }
  edit.cursor = at;
  ChangeParagraphStyle(edit, kParentheticalFormat);
  TypeOnInAside(edit);
}

void TypeOnInAside(EditSession& edit) {
  if (IsAtEndOfAside(edit.cursor)) NoteLivePlace(edit);
}

void TypeOnWhereErased(EditSession& edit, bool in_last_word) {
  // A new word comes behind the one before it, which is finished.
  if (!edit.typing.lacks_blank) TellOfTyping(edit.cursor, false);
  if (!in_last_word && !edit.cursor.IsAtDocumentEnd()) return;
  if (edit.block.Exists()) return;
  if (!IsOnWord(edit.cursor)) {
    NoteLivePlace(edit);
    return NoteErased(edit);
  }
  NoteLastWord(edit);
  edit.cursor.SetStaysAtEnd(true);
}

void StayBehindLiveText(EditSession& edit) {
  if (!edit.typing.is_typist_here || !edit.cursor.IsAtDocumentEnd()) return;
  const TypingPlace& place = edit.Get<TypingPlace>();
  if (LetterBefore(edit.cursor) != LetterBefore(*place.at)) edit.EndTyping();
}

bool PassBlankOfLiveText(EditSession& edit, char16_t character) {
  CDocHandle next(edit.cursor);
  next.SkipToTextChar();
  const bool is_before_live = edit.Get<TypingPlace>().is_live && !next.IsAtParagraphEnd();
  if (character != u' ' || !is_before_live || !edit.block.IsEmpty()) return false;
  if (edit.cursor.GetPreviousChar() == u' ') return false;
  if (next.GetChar() == u' ') {
    next.MoveChars(1);
    edit.cursor = next;
  } else if (IsOneOf(next.GetChar(), u".,?;:!")) {
    edit.typing.lacks_blank = true;
  } else {
    return false;
  }
  edit.typing.goes_on = true;
  return true;
}

}  // namespace quorvex
