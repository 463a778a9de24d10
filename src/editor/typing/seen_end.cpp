#include "editor/typing/seen_end.h"

#include <algorithm>
#include <optional>

#include "core/text/chars.h"
#include "core/time/clock.h"
#include "document/editing/paragraph_style.h"
#include "document/editing/recent_strokes.h"
#include "document/editing/typing_gap.h"
#include "document/model/word_moves.h"
#include "document/sharing/peer_typing.h"

namespace quorvex {
namespace {

struct SeenEnd {
  explicit SeenEnd(EditSession&) {}

  /// The letter behind which the last command has left the cursor, and when.
  std::optional<CDocHandle> stood_behind;
  std::chrono::steady_clock::time_point stood_at;
  /// Where the user was in what was the last word then, and when.
  std::optional<StayingPosition> in_last_word;
  std::chrono::steady_clock::time_point last_word_time;
  std::optional<StayingPosition> before_last_word;
};

/// Moves behind the last word of the paragraph before this one. False if there is none.
bool GoBackToPreviousParagraph(CDocHandle& at) {
  if (!at.StepParagraph(false)) return false;
  at.MoveToParagraphEnd();
  // The next paragraph has ended the sentence.
  if (LetterBefore(at).GetTextType() == kAutoText) at.MoveChars(-1);
  return true;
}

/// Where the text ended before the last strokes.
CDocHandle FindEndBefore(const CDocHandle& end, int strokes_since) {
  CDocHandle at(end);
  for (int unseen = strokes_since; unseen > 0;) {
    const StrokeUnits& strokes = at.GetParagraph().units();
    const int seen = strokes.size() - unseen;
    while (!at.IsAtParagraphTextStart() &&
           strokes.FindStroke(LetterBefore(at).GetStrokeRange().first) >= seen) {
      at.MoveChars(-1);
    }
    const bool is_begun_unseen = seen <= 0 && at.GetParagraphStrokes() > 0;
    if (!at.IsAtParagraphTextStart() || !is_begun_unseen || !GoBackToPreviousParagraph(at)) break;
    unseen = -seen;
  }
  const bool is_behind_gap = at != end && IsSpaceOrLockspace(at.GetPreviousChar());
  if (is_behind_gap) at.MoveChars(-1);
  return at;
}

/// Whether no blank parts the positions.
bool IsInOneWord(const CDocHandle& one, const CDocHandle& other) {
  if (!one.paragraph() || one.paragraph() != other.paragraph()) return false;
  const auto [from, to] = std::minmax({one.GetCharIndex(), other.GetCharIndex()});
  return one.GetParagraph().GetPlainText(from, to).find(u' ') == std::u16string::npos;
}

}  // namespace

void NoteSeenEnd(EditSession& edit) {
  SeenEnd& seen = edit.Get<SeenEnd>();
  seen.stood_behind = LetterBefore(edit.cursor);
  seen.stood_at = Clock::Get().Steady();
}

bool StandsBehindLetter(EditSession& edit) {
  const SeenEnd& seen = edit.Get<SeenEnd>();
  if (edit.block.HasLostText()) return false;
  CEngDoc& document = edit.document();
  if (!document.TakesLiveStrokes() || seen.stood_behind == LetterBefore(edit.cursor)) return true;
  return !document.IsSessionGuest() && document.Get<RecentStrokes>().MayBeOfTypist(seen.stood_at);
}

void NoteLastWord(EditSession& edit) {
  SeenEnd& seen = edit.Get<SeenEnd>();
  seen.in_last_word.emplace(edit.cursor);
  seen.last_word_time = Clock::Get().Steady();
  CDocHandle before(edit.cursor);
  while (!before.IsAtParagraphTextStart() && IsWordChar(before.GetPreviousChar())) {
    before.MoveChars(-1);
  }
  if (!before.IsAtParagraphTextStart() && before.GetPreviousChar() == u' ') before.MoveChars(-1);
  seen.before_last_word.reset();
  if (before != edit.cursor) seen.before_last_word.emplace(before);
}

void GoBackToSeenEnd(EditSession& edit) {
  if (!edit.block.IsEmpty() || !edit.cursor.IsAtDocumentEnd()) return;
  const RecentStrokes& recent = edit.document().Get<RecentStrokes>();
  edit.PlaceCursor(FindEndBefore(edit.cursor, recent.CountUnseen(edit.Get<SeenEnd>().stood_at)));
}

bool IsInLastWord(EditSession& edit) {
  const CDocHandle& cursor = edit.cursor;
  if (!edit.document().TakesLiveStrokes() || cursor.IsBeforeParagraphStart()) return false;
  SeenEnd& seen = edit.Get<SeenEnd>();
  const bool was_there = seen.in_last_word && IsInOneWord(*seen.in_last_word, cursor) &&
                         Clock::Get().Steady() - seen.last_word_time <= kPauseInMending;
  CDocHandle end(edit.document());
  end.MoveToDocumentEnd();
  end = FindEndBefore(end, edit.document().Get<RecentStrokes>().CountSinceAim());
  while (end != cursor && end.IsAtParagraphTextStart() && end.GetParagraphStrokes() > 0) {
    if (!GoBackToPreviousParagraph(end)) break;
  }
  const bool is_there = was_there || cursor.IsAtOrAfter(end) || IsInOneWord(end, cursor);
  end = cursor;
  end.MoveToParagraphEnd();
  // A heading is his own until he leaves it.
  if (!cursor.IsAtDocumentEnd() && !(is_there && TakesTestimony(end))) return false;
  NoteLastWord(edit);
  return true;
}

bool HasLostWord(EditSession& edit) {
  const SeenEnd& seen = edit.Get<SeenEnd>();
  return edit.IsResting() && seen.before_last_word && *seen.before_last_word == edit.cursor &&
         Clock::Get().Steady() - seen.last_word_time <= kPauseInMending;
}

bool GoBackOverNewParagraph(EditSession& edit) {
  CEngDoc& document = edit.document();
  const bool awaits_speaker = document.Get<RecentStrokes>().MayAwaitWords();
  CDocHandle at(edit.cursor);
  while (at.IsAtParagraphTextStart() &&
         (at.GetParagraphStrokes() > 0
              ? awaits_speaker
              : document.Get<PeerTyping>().IsBeingTyped(at.GetParagraph()))) {
    if (!GoBackToPreviousParagraph(at)) return false;
  }
  if (at == edit.cursor) return false;
  edit.PlaceCursor(at);
  return true;
}

bool GoBackOverOthersAside(EditSession& edit) {
  CDocHandle at(edit.cursor);
  if (!edit.block.IsEmpty() || !at.IsAtDocumentEnd() || TakesTestimony(at)) return false;
  if (!edit.document().Get<PeerTyping>().IsBeingTyped(at.GetParagraph())) return false;
  if (!GoBackToPreviousParagraph(at)) return false;
  edit.PlaceCursor(at);
  return true;
}

}  // namespace quorvex
