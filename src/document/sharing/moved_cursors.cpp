#include "document/sharing/moved_cursors.h"

#include <algorithm>
#include <array>
#include <utility>

#include "document/editing/split_join.h"
#include "document/eng_doc.h"
#include "document/sharing/letters.h"

namespace quorvex {

/// The letter before a position and the one behind it, with 0 at the ends of a paragraph.
LetterIds MovedCursors::GetLettersBeside(const CDocHandle& at) {
  LetterIds all = document_.Get<Letters>().Get(at.GetParagraph());
  all.insert(all.begin(), 0);
  all.push_back(0);
  const std::u16string_view text = at.GetParagraph().GetText();
  const auto first = all.begin() + CountLetters(text.substr(0, std::max(at.index(), 0)));
  return {first, first + 2};
}

void MovedCursors::OnChanging() {
  for (Cursor& each : cursors_) {
    LetterIds letters = GetLettersBeside(*each.at);
    if (letters == each.left) continue;  // the user hasn't touched it
    each.letters = std::move(letters);
    const CParagraph& paragraph = each.at->GetParagraph();
    const StrokeRange strokes = each.at->GetStrokeRange();
    const bool follows_text = strokes.first >= paragraph.GetStrokeNumberAt(-1).end();
    each.stroke.reset();
    if (follows_text && strokes.count > 0) each.stroke = paragraph.GetStrokeUnit(strokes.first);
    each.left.clear();
  }
}

void MovedCursors::OnChanged() {
  for (Cursor& each : cursors_) {
    Follow(each);
    each.at->SkipToTextChar();
  }
}

void MovedCursors::KeepTheirWords(const std::vector<int>& staying) {
  constexpr int kMostJoined = 10;
  for (const Cursor& each : cursors_) {
    for (int i = 0; i < kMostJoined; ++i) {
      CDocHandle start(document_, each.at->GetParagraph());
      if (std::ranges::count(staying, start.GetParagraphId()) > 0) break;
      JoinWithPreviousParagraph(start);
    }
  }
}

void MovedCursors::StayAtEnd(const std::function<void()>& work) {
  std::vector<CDocHandle*> at_end;
  for (const Cursor& each : cursors_) {
    const bool is_live =
        document_.TakesLiveStrokes() && each.at->IsAtDocumentEnd() && !each.at->stays_at_end();
    if (is_live && !each.at->IsFirstParagraph()) at_end.push_back(each.at);
  }
  work();
  for (CDocHandle* const at : at_end) at->MoveToDocumentEnd();
}

/// A global may have written the word anew at the beginning of another paragraph.
void MovedCursors::FollowIntoNewParagraph(const Cursor& cursor) {
  CParagraph* const next = cursor.at->GetParagraph().Next();
  for (CParagraph* const each : {cursor.at->paragraph(), next}) {
    if (!each || !cursor.stroke) continue;
    const StrokeRange first = each->GetStrokeNumberAt(-1);
    for (int i = first.first; i < first.end(); ++i) {
      if (each->GetStrokeUnit(i) == *cursor.stroke) return cursor.at->MoveTo(*each, 0);
    }
  }
}

void MovedCursors::Follow(Cursor& cursor) {
  if (cursor.letters == LetterIds{0, 0}) return;
  CDocHandle& at = *cursor.at;
  const LetterIds now = GetLettersBeside(at);
  const std::array is_same{now[0] == cursor.letters[0], now[1] == cursor.letters[1]};
  const bool is_beside = (is_same[0] && now[0] != 0) || (is_same[1] && now[1] != 0);
  if (cursor.left.empty() && is_beside) return;
  const std::vector<Letters::Place> places = document_.Get<Letters>().Find(cursor.letters);
  const auto& [before, behind] = std::pair(places[0], places[1]);
  // Words that come back between them may have pushed it into their midst.
  const bool is_pushed = !is_same[0] && !is_same[1] &&
                         at.paragraph() == (before.paragraph ? before : behind).paragraph;
  if (!before.paragraph && !behind.paragraph) {
    FollowIntoNewParagraph(cursor);
    cursor.left = GetLettersBeside(at);
  } else if (!std::exchange(cursor.left, {}).empty() || is_pushed) {
    before.paragraph ? at.MoveTo(*before.paragraph, before.index + 1)
                     : at.MoveTo(*behind.paragraph, behind.index);
  }
}

}  // namespace quorvex
