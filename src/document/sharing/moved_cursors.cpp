#include "document/sharing/moved_cursors.h"

#include <algorithm>
#include <utility>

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
    each.left.clear();
  }
}

void MovedCursors::OnChanged() {
  for (Cursor& each : cursors_) Follow(each);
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

void MovedCursors::Follow(Cursor& cursor) {
  if (cursor.letters == LetterIds{0, 0}) return;
  CDocHandle& at = *cursor.at;
  if (cursor.left.empty()) {
    // Mostly they are still in its paragraph, where they are found fast.
    const LetterIds here = document_.Get<Letters>().Get(at.GetParagraph());
    const auto is_here = [&here](LetterId id) { return std::ranges::find(here, id) != here.end(); };
    if (std::ranges::any_of(cursor.letters, is_here)) return;
  }
  const std::vector<Letters::Place> places = document_.Get<Letters>().Find(cursor.letters);
  const auto& [before, behind] = std::pair(places[0], places[1]);
  if (!before.paragraph && !behind.paragraph) {
    cursor.left = GetLettersBeside(at);
  } else if (!std::exchange(cursor.left, {}).empty()) {
    before.paragraph ? at.MoveTo(*before.paragraph, before.index + 1)
                     : at.MoveTo(*behind.paragraph, behind.index);
  }
}

}  // namespace quorvex
