#include "editor/words/word_commands.h"

#include <algorithm>
#include <optional>

#include "core/language/affixes.h"
#include "core/prompts.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "core/text/surrogates.h"
#include "document/editing/letter_case.h"
#include "document/editing/text_edit.h"
#include "document/model/abbreviations.h"
#include "document/model/redaction.h"
#include "document/model/word_moves.h"
#include "document/sharing/letters.h"
#include "editor/typing/replacing.h"
#include "editor/typing/typed_text.h"
#include "editor/words/contractions.h"
#include "string_ids/edit_commands.h"
#include "translation/globals/translations.h"

namespace quorvex {
namespace {

/// The word with "'s" that was last taken for a possessive. If the user comes back to the same
/// form, he wants it to be expanded as a verb.
struct LastPossessive {
  explicit LastPossessive(EditSession&) {}

  std::u16string word;
  std::optional<CDocHandle> start;
};

/// The start of the word in which the position is or, outside a word, of the one before it.
std::optional<CDocHandle> FindWordStart(CDocHandle at) {
  if (at.IsBeforeParagraphStart()) return {};
  at.SkipToTextChar();
  while (!IsInReadWord(at) && !at.IsAtParagraphTextStart()) at.MoveChars(-1);
  if (!IsInReadWord(at)) return {};
  while (!at.IsAtParagraphTextStart() && FollowsReadWord(at)) at.MoveChars(-1);
  return at;
}

/// Whether the character belongs to a word or number. "3/4", "12:30", "$1,200.50" and "5%" count as
/// one word.
bool IsPartOfWord(CDocHandle at) {
  constexpr std::u16string_view kMarksInNumbers = u"/:.,";
  constexpr std::u16string_view kMarksBehindNumbers = u"%\u00A2\u00B0";  // and cents, degrees
  if (IsInReadWord(at)) return true;
  const char16_t mark = at.GetChar();
  const bool is_behind_digit = !at.IsAtParagraphTextStart() && IsDigitChar(at.GetPreviousChar());
  if (is_behind_digit && kMarksBehindNumbers.find(mark) != kMarksBehindNumbers.npos) return true;
  if (mark != u'$' && !(is_behind_digit && kMarksInNumbers.find(mark) != kMarksInNumbers.npos)) {
    return false;
  }
  at.MoveChars(1);
  return !at.IsAtParagraphEnd() && IsDigitChar(at.GetChar());
}

Stretch FindWholeWord(CDocHandle start) {
  CDocHandle end(start);
  while (IsPartOfWord(end)) end.MoveChars(1);
  while (!start.IsAtParagraphTextStart()) {
    CDocHandle before(start);
    before.MoveChars(-1);
    if (!IsPartOfWord(before)) break;
    start = before;
  }
  return {start, end};
}

/// The start of the word before this one, if there is just a blank between them.
std::optional<CDocHandle> FindNeighbour(CDocHandle word) {
  if (word.IsAtParagraphTextStart() || !IsSpaceOrLockspace(word.GetPreviousChar())) return {};
  word.MoveChars(-1);
  if (word.IsAtParagraphTextStart() || !FollowsReadWord(word)) return {};
  return FindWordStart(word);
}

/// Whether the text that stands there, or a part of it, is redacted.
bool IsRedacted(const CDocHandle& start, std::u16string_view text) {
  CDocHandle end(start);
  end.MoveChars(CountCharacters(text));
  return HoldsRedacted(start, end);
}

/// Changes the spelling of a word. Letters at the start that stay the same aren't replaced and keep
/// their strokes.
void Respell(EditSession& edit, CDocHandle at, std::u16string_view was, std::u16string_view now) {
  const int type = IsRedacted(at, was) ? kRedactedText : kTypedText;
  const std::size_t same = std::ranges::mismatch(was, now).in1 - was.begin();
  at.MoveChars(CountCharacters(was.substr(0, same)));
  CDocHandle start = ReplaceChars(at, CountCharacters(was.substr(same)), now.substr(same), type);
  start.MoveChars(-CountCharacters(was.substr(0, same)));
  edit.PlaceCursor(start);
}

std::optional<std::u16string> Choose(const std::vector<std::u16string>& choices) {
  if (choices.size() == 1) return choices.front();
  std::vector<std::string> lines;
  for (const std::u16string& choice : choices) {
    lines.push_back(IntToString(std::ssize(lines) + 1) + ':' + WStringToStdString(choice));
  }
  const int chosen = Prompts::Get().PickFromList(str::kWhichForm, lines);
  if (chosen < 0 || chosen >= std::ssize(choices)) return {};
  return choices[static_cast<std::size_t>(chosen)];
}

}  // namespace

bool IsCursorOnWord(const EditSession& edit) { return IsInReadWord(edit.cursor); }

void FlipWords(EditSession& edit) {
  edit.Change([&] {
    if (!IsCursorOnWord(edit)) return;
    const Stretch first_place = FindWholeWord(edit.cursor);
    CDocHandle first(first_place.start);
    CDocHandle second(first_place.end);
    if (!second.IsAtParagraphEnd()) MoveWord(second, true);
    // A word never leaves its paragraph, since it would become another speaker's.
    if (!IsOnWord(second)) return edit.window().Beep();
    const Stretch second_place = FindWholeWord(second);
    second = second_place.start;
    const bool opens = IsSentenceStart(first) || first.IsAtParagraphTextStart();
    const bool passes_capital = opens && IsUpperLetter(first.GetChar());
    LowercaseWordStart(first);
    if (IsSentenceStart(second)) LowercaseWordStart(second);
    const std::u16string first_word = GetPlainText(first_place);
    const std::u16string second_word = GetPlainText(second_place);
    // If one of the words was redacted, both are redacted afterwards, so that neither becomes
    // visible.
    const bool hidden = HoldsRedacted(first, second_place.end);
    const int type = hidden ? kRedactedText : kTypedText;
    Letters* const letters = edit.document().Find<Letters>();
    const LetterIds first_letters = letters ? letters->Get(first_place) : LetterIds();
    const LetterIds second_letters = letters ? letters->Get(second_place) : LetterIds();
    first.GetParagraph().BeginWordMoves(first.index(), second_place.end.index());
    second = ReplaceChars(second, CountCharacters(second_word), first_word, type);
    first = ReplaceChars(first, CountCharacters(first_word), second_word, type);
    first.GetParagraph().EndAirEdit();
    if (letters) {
      letters->Name(first.GetParagraph(), first.index(), second_letters);
      letters->Name(second.GetParagraph(), second.index(), first_letters);
    }
    if (passes_capital) CapitalizeChar(first);
    if (edit.settings().autocap) {
      CapitalizeSentenceStart(first);
      CapitalizeSentenceStart(second);
    }
    edit.PlaceCursor(first);
  });
}

void FlipApostrophe(EditSession& edit) {
  ExpandTypedMacro(edit);
  const std::optional<CDocHandle> start = FindWordStart(edit.cursor);
  if (!start) return;
  const std::u16string word = GetReadWordAt(*start);
  const std::optional<CDocHandle> neighbour = FindNeighbour(*start);
  const std::u16string previous = neighbour ? GetReadWordAt(*neighbour) : u"";
  auto& last = edit.Get<LastPossessive>();
  const bool came_round = last.word == word && last.start == start;
  const WordFlip flip = FlipContraction(previous, word, edit.user().contractions(), came_round);

  if (flip.choices.empty()) {
    CDocHandle behind(*start);
    behind.MoveChars(CountCharacters(word));
    const std::u16string flipped = FlipPossessive(word);
    edit.Change([&] { Respell(edit, *start, word, WithoutSecondPeriod(flipped, behind)); });
    const std::u16string small = ToLowerW(word);
    if (small.ends_with(u"'s") && !small.ends_with(u"s's")) last.word = word;
    last.start = edit.cursor;
    return;
  }
  const bool both = flip.takes_previous && neighbour;
  const CDocHandle& from = both ? *neighbour : *start;
  const std::u16string was = both ? previous + start->GetPreviousChar() + word : word;
  const std::optional<std::u16string> chosen = Choose(flip.choices);
  if (chosen && StandsAt(from, was)) edit.Change([&] { Respell(edit, from, was, *chosen); });
}

void AttachAffix(EditSession& edit, std::string affix) {
  edit.Change([&] {
    if (!IsCursorOnWord(edit) || affix.empty()) return;
    CDocHandle at = *FindWordStart(edit.cursor);
    const std::u16string word = GetReadWordAt(at);
    const bool is_suffix = affix.starts_with('^');
    const int lost = AttachSuffix(WStringToStdString(word), affix);
    std::erase(affix, '^');
    if (IsRedacted(at, word)) {
      const std::u16string added = StdStringToWString(affix);
      const std::size_t kept = word.size() - std::min<std::size_t>(lost, word.size());
      return Respell(
          edit, at, word,
          is_suffix ? word.substr(0, kept) + added : added + word.substr(word.size() - kept));
    }
    if (is_suffix) at.MoveChars(CountCharacters(word) - lost);
    DeleteChars(at, lost);
    edit.PlaceCursor(at);
    InsertTextAtCursor(edit, affix);
  });
}

}  // namespace quorvex
