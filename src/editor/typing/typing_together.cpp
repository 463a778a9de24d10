#include "editor/typing/typing_together.h"

#include <string>

#include "core/text/chars.h"
#include "core/text/strings.h"
#include "document/editing/typing_gap.h"
#include "document/sharing/letters.h"
#include "document/sharing/peer_typing.h"
#include "document/sharing/words_of_text.h"
#include "editor/typing/typed_text.h"

namespace quorvex {

namespace {

CDocHandle LetterBehind(const CDocHandle& at) {
  const CodedText& text = at.GetParagraph().text();
  return {at.GetDocument(), at.GetParagraph(),
          at.index() < 0 ? text.SkipCodes(0) : text.NextText(at.index())};
}

/// Whether the word of somebody else in front of the cursor belongs there, since it takes the place
/// of one that stood before what the user has erased; false if it belongs behind what he types.
std::optional<bool> FollowsNeighbour(const EditSession& edit) {
  Letters* const letters = edit.document().Find<Letters>();
  if (!letters) return {};
  return letters->FollowsNeighbour(edit.cursor.GetParagraph(), edit.cursor.index());
}

/// Moves the cursor back to the user's own letters, from which those of others have pushed it.
void ReturnToOwnLetters(EditSession& edit) {
  const std::optional<LetterPlace>& own = edit.typing.own_letter;
  if (!own || own->paragraph() != edit.cursor.paragraph()) return;
  const std::optional<bool> is_behind = FollowsNeighbour(edit);
  if (is_behind == true) return;
  const CDocHandle first = LetterBehind(*own);
  const CDocHandle last = LetterBefore(edit.cursor);
  if (last.index() < first.index()) return;
  const PeerTyping& others = edit.document().Get<PeerTyping>();
  const bool is_theirs = others.Find(first) && others.Find(first) == others.Find(last);
  if (!is_theirs && is_behind != false) return;
  edit.PlaceCursor(first);
  edit.typing.is_beside_others = true;
}

/// Types a word of the user's own whose first letters are also those of the one that stands here.
void TypeInFront(EditSession& edit, std::u16string_view word, char16_t character) {
  const bool ends_word = character == u' ';
  edit.Type([&] {
    edit.cursor.MoveChars(-static_cast<int>(word.size()));
    InsertTextAtCursor(edit, std::u16string(word) + character + (ends_word ? u"" : u" "));
    if (!ends_word) edit.cursor.MoveChars(-1);
  });
  edit.typing.has_parted = !ends_word;
}

}  // namespace

bool HasBlockOfOthers(const EditSession& edit) {
  const TextBlock& block = edit.block;
  if (block.HasLostText()) return true;
  if (block.IsEmpty() || !block.IsInOneParagraph()) return false;
  CDocHandle first(block.start());
  first.SkipToTextChar();
  const PeerTyping& others = edit.document().Get<PeerTyping>();
  const PeerTyping::Run* const run = others.Find(first);
  return run && block.IsOlderThan(run->first_revision) &&
         run == others.Find(LetterBefore(block.end()));
}

void LeaveBlockToOthers(EditSession& edit) {
  const PeerTyping& others = edit.document().Get<PeerTyping>();
  const PeerTyping::Run* const run = others.Find(LetterBefore(edit.block.end()));
  if (run) edit.PlaceCursor(run->first);
  edit.ClearBlock();
  edit.typing.is_beside_others = run != nullptr;
}

bool TypeLikeOthers(EditSession& edit, std::u16string_view word, char16_t character) {
  CDocHandle& cursor = edit.cursor;
  const PeerTyping& others = edit.document().Get<PeerTyping>();
  if ((others.empty() && !FollowsNeighbour(edit)) || cursor.IsAtDocumentEnd()) return false;
  if (HasBlockOfOthers(edit)) {
    LeaveBlockToOthers(edit);
  } else if (!edit.block.IsEmpty()) {
    return false;
  } else {
    ReturnToOwnLetters(edit);
  }
  if (!edit.typing.is_beside_others) return false;
  cursor.SkipToTextChar();
  const char16_t next = cursor.GetChar();
  const bool is_own_blank = edit.typing.has_parted && next == u' ';
  if (is_own_blank && character != u' ') return false;
  const bool is_theirs = others.Find(cursor) != nullptr;
  if (is_own_blank || (is_theirs && ToLowerChar(next) == ToLowerChar(character))) {
    cursor.MoveChars(1);
    edit.typing.has_parted = false;
    edit.typing.goes_on = true;
    return true;
  }
  if (!is_theirs || (!IsWordChar(next) && !IsWordChar(character))) return false;
  const std::u16string before = cursor.GetParagraph().GetPlainText(0, cursor.index());
  const bool has_own_letters = !others.Find(LetterBefore(cursor));
  if (has_own_letters && !word.empty() && !IsWordChar(next)) return false;
  if (has_own_letters || !ToLowerW(before).ends_with(ToLowerW(word))) word = {};
  if (word.empty() && !IsWordChar(character)) return false;
  TypeInFront(edit, word, character);
  return true;
}

bool EndsWordOfOthers(const CDocHandle& at) {
  if (!IsWordChar(at.GetPreviousChar())) return false;
  const PeerTyping& others = at.GetDocument().Get<PeerTyping>();
  const PeerTyping::Run* const run = others.Find(LetterBefore(at));
  return run && others.Find(LetterBehind(at)) != run;
}

bool IsBehindWordOfOthers(const EditSession& edit) {
  const bool is_at_work = edit.typing.own_letter || edit.block.Exists();
  return (!is_at_work || FollowsNeighbour(edit) == true) && EndsWordOfOthers(edit.cursor);
}

void NoteOwnLetter(EditSession& edit) { edit.typing.own_letter.emplace(LetterBefore(edit.cursor)); }

void ReturnBehindOwnLetter(EditSession& edit) {
  std::optional<LetterPlace>& own = edit.typing.own_letter;
  const CDocHandle& cursor = edit.cursor;
  if (!own || own->letter() == 0 || !edit.block.IsEmpty() || cursor.IsAtDocumentEnd()) return;
  const LetterPlace before(LetterBefore(cursor));
  if (before.letter() == own->letter()) {
    own = before;  // it may have gone and come back
    return;
  }
  const Letters::Place now = edit.document().Get<Letters>().Find({own->letter()})[0];
  if (!now.paragraph) return;
  own->MoveTo(*now.paragraph, now.index);
  const CDocHandle next = LetterBehind(*own);
  // A word that others are typing there may be the same one.
  const bool is_in_word =
      !edit.typing.word.empty() && !edit.document().Get<PeerTyping>().Find(next);
  const bool is_above = own->paragraph() == cursor.GetParagraph().Previous() &&
                        cursor.IsAtParagraphTextStart() &&
                        !HasWord(own->GetParagraph().GetPlainText(next.index()));
  if (is_in_word || is_above) edit.PlaceCursor(next);
}

}  // namespace quorvex
