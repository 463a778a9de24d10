#include "editor/typing/typed_text.h"

#include <algorithm>
#include <utility>

#include "core/language/words.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "core/text/surrogates.h"
#include "document/editing/letter_case.h"
#include "document/editing/text_edit.h"
#include "document/editing/typing_gap.h"
#include "document/editing/unfinished_text.h"
#include "document/model/abbreviations.h"
#include "document/model/word_moves.h"
#include "editor/blocks/block_marks.h"
#include "editor/blocks/marking.h"
#include "editor/edit_observer.h"
#include "editor/paragraph_styles.h"
#include "editor/suggest/conflict_choice.h"
#include "editor/typing/live_typing.h"
#include "editor/typing/mark_placement.h"
#include "editor/typing/typing_together.h"

namespace quorvex {

namespace {

// Plain text --------------------------------------------------------------------------------------

/// Makes the first letter of a word small that no longer begins its sentence, because another word
/// was typed in front of it. False if it stays, as in a name.
bool LowercaseFormerStart(CDocHandle& at) {
  std::u16string word = GetWordAt(at);
  word.resize(std::min(word.find(u'-'), word.size()));
  const bool is_lowered = IsUpperLetter(at.GetChar()) && word != ToUpperW(word) &&
                          !IsWrittenAsName(at) &&
                          SpellCheckWord(WStringToStdString(ToLowerW(word)));
  if (is_lowered) LowercaseChar(at);
  return is_lowered;
}

/// Whether a closing mark and a blank precede the position. It counts as the end of a sentence even
/// if the user types only one blank.
bool FollowsClosingMark(CDocHandle at) {
  if (at.IsAtParagraphTextStart() || at.GetPreviousChar() != u' ') return false;
  while (!at.IsAtParagraphTextStart() && at.GetPreviousChar() == u' ') at.MoveChars(-1);
  return !at.IsAtParagraphTextStart() && IsOneOf(at.GetPreviousChar(), u".?!");
}

void InsertTyped(EditSession& edit, std::u16string_view text) {
  CDocHandle& cursor = edit.cursor;
  const bool was_sentence_start = IsSentenceStart(cursor);
  const bool precedes_name = edit.document().Get<TypingGap>().PrecedesName(cursor);
  TypedText& typed = edit.document().Get<TypedText>();
  const CDocHandle letter_before = typed.BeginAt(cursor);
  InsertTypedText(cursor, text, kTypedText);
  typed.OnTyped(letter_before, cursor);
  if (edit.settings().autocap) {
    CDocHandle first(cursor);
    first.MoveChars(-CountCharacters(text));
    CapitalizeSentenceStart(first);
  }
  cursor.SkipToTextChar();
  CDocHandle next(cursor);
  while (!next.IsAtParagraphEnd() && next.GetChar() == u' ') next.MoveChars(1);
  bool& took_capital = edit.typing.took_capital;
  if (took_capital) {
    FollowsClosingMark(next) ? CapitalizeChar(next) : LowercaseChar(next);
  } else if (was_sentence_start && !precedes_name && IsWordChar(text.front())) {
    took_capital = LowercaseFormerStart(next);
  }
}

// Marks -------------------------------------------------------------------------------------------

/// Whether the text can't be edited letter by letter: untranslated steno, an undecided conflict, a
/// field.
bool IsWhole(int type) { return type == kUntranslated || type == kConflict || type == kFieldText; }

/// Removes marks and blanks before the position from the text and returns them.
std::u16string TakeMarksBefore(CDocHandle& at) {
  std::u16string marks;
  while (!at.IsAtParagraphTextStart() && StandsBetweenWords(at.GetPreviousChar())) {
    if (FollowsAbbreviation(at)) break;
    CDocHandle before(at);
    before.MoveChars(-1);
    if (before.GetChar() != u' ' && IsWhole(before.GetTextType())) break;
    marks.insert(marks.begin(), before.GetChar());
    at = before;
  }
  DeleteChars(at, static_cast<int>(marks.size()));
  return marks;
}

/// Whether the position is between two letters, or behind the apostrophe of "don't". An opening
/// quotation mark isn't part of a word.
bool IsInsideWord(CDocHandle at) {
  if (!IsOnWord(at)) return false;
  if (IsApostrophe(at.GetPreviousChar())) at.MoveChars(-1);
  return !at.IsAtParagraphTextStart() && IsWordChar(at.GetPreviousChar());
}

/// From right behind a word to the next one. The blanks between belong to the mark that is typed.
void GoBehindBlanks(CDocHandle& cursor) {
  if (cursor.IsAtParagraphTextStart() || !IsWordChar(cursor.GetPreviousChar())) return;
  CDocHandle next(cursor);
  while (!next.IsAtParagraphEnd() && next.GetChar() == u' ') next.MoveChars(1);
  if (!next.IsAtParagraphEnd()) cursor = next;
}

bool PlaceTypedMark(EditSession& edit, char16_t mark, bool toggles) {
  CDocHandle& cursor = edit.cursor;
  const bool inside_word = IsInsideWord(cursor);
  if (inside_word && (!edit.settings().move_punc_left || edit.typing.in_word)) return false;

  edit.Type([&] {
    if (inside_word) MoveWord(cursor, false);
    if (IsOneOf(mark, u".,?;:!-")) GoBehindBlanks(cursor);
    MarkContext context{.text = TakeMarksBefore(cursor)};
    context.at_text_start = cursor.IsAtParagraphTextStart();
    context.after_abbreviation = FollowsAbbreviation(cursor);
    PlaceMark(context, mark, GetMarkFormat(mark, edit.document()), toggles);

    cursor.SkipToTextChar();
    if (context.lowercase_next) LowercaseWordStart(cursor);
    if (context.capitalize_next && (context.text != u" " || context.after_abbreviation) &&
        !cursor.IsAtParagraphEnd()) {
      CapitalizeChar(cursor);
    }
    if (!context.text.empty()) InsertTyped(edit, context.text);
    if (context.binds) {
      // The cursor goes behind the next word, so that the same key joins the following two.
      cursor.MoveChars(1);
      MoveWord(cursor, true);
    }
  });
  return true;
}

bool MarkTypedBlock(EditSession& edit, char16_t mark) {
  bool marked = true;
  edit.Change([&] {
    CDocHandle start(edit.block.start());
    CDocHandle end(edit.block.end());
    if (start.IsBeforeParagraphStart()) start.MoveToParagraphStart();
    start.SkipToTextChar();
    if (end.IsBeforeParagraphStart()) end.MoveChars(-1);
    while (!end.IsAtParagraphTextStart() && end.GetPreviousChar() == u' ') end.MoveChars(-1);
    edit.ClearBlock();
    if (!start.IsBefore(end)) return;
    marked = MarkBlockWith(mark, start, end, GetMarkFormat(mark, edit.document()),
                           edit.settings().stitch_mode);
  });
  return marked;
}

// Keys --------------------------------------------------------------------------------------------

std::optional<std::u16string> FindMacroText(const EditSession& edit, std::u16string_view name) {
  std::optional<std::u16string> text;
  EditWatch::Ask(edit, [&](EditObserver& observer) {
    text = observer.FindMacroText(name);
    return text.has_value();
  });
  return text;
}

bool PickConflictAlternative(EditSession& edit, char16_t key) {
  return EditWatch::Ask(
      edit, [&](EditObserver& observer) { return observer.PickConflictAlternative(edit, key); });
}

/// Whether a character is typed like the letters before it, as the marks in "$1,200.50" and
/// "up-to-date" are. Only a mark that is typed in the gap before a word is put into its right
/// place.
bool ContinuesTyping(const EditSession& edit) {
  if (!edit.typing.goes_on || !edit.block.IsEmpty()) return false;
  return edit.cursor.GetPreviousChar() != u' ' || !IsOnWord(edit.cursor);
}

bool ChoosesConflict(const EditSession& edit, char16_t character) {
  const bool types = edit.typing.plain || edit.typing.goes_on;  // a number, as "in room 20"
  if (types || !IsOneOf(character, u"0123456789)!@#$%^&*(")) return false;
  return edit.cursor.IsBeforeParagraphStart() || MayBeOnConflict(edit);
}

/// Whether a typed blank is the one that the mark before it has brought along.
bool IsBlankOfMark(EditSession& edit, char16_t character) {
  int& brought = edit.typing.brought_blanks;
  if (character != u' ' || brought == 0) return false;
  --brought;
  edit.typing.goes_on = true;
  return true;
}

int CountBlanksBefore(CDocHandle at) {
  int count = 0;
  for (; !at.IsAtParagraphTextStart() && at.GetPreviousChar() == u' '; ++count) at.MoveChars(-1);
  return count;
}

void TypePlainChar(EditSession& edit, char16_t character) {
  const bool replaces_block = edit.block.Exists();
  if (replaces_block && !edit.block.IsEmpty() && !ConfirmBlockDeletion(edit)) return;

  edit.Type([&] {
    if (replaces_block) EraseForWriting(edit);
    TypingState& typing = edit.typing;
    const bool is_letter = IsWordChar(character);
    if (replaces_block && is_letter && IsBehindWordOfOthers(edit)) InsertTyped(edit, u" ");
    typing.in_word = is_letter && IsOnWord(edit.cursor);
    // While the user types over an existing word, each letter replaces one of it.
    const bool overtypes = typing.in_word && !edit.settings().insert_mode;
    if (overtypes) DeleteChars(edit.cursor, 1);
    InsertTyped(edit, std::u16string(1, character));
    if (overtypes) edit.document().Get<TypedText>().Forget();
    if (is_letter) {
      if (typing.plain) typing.typed_word += character;
    } else {
      typing.typed_word.clear();
      typing.replaced_word.clear();
    }
    typing.goes_on = true;
  });
}

/// Puts the blank back that was deleted with a word, and the mark if it was a sentence.
void BringBack(EditSession& edit, char16_t mark) {
  InsertTyped(edit, mark ? u"  " : u" ");
  if (!mark) return;
  InsertTyped(edit, std::u16string(1, mark));
  edit.cursor.MoveChars(-1);
}

}  // namespace

void TypeChar(EditSession& edit, char16_t character) {
  if (character >= u' ') TakeBackByLine(edit);
  edit.typing.offered.clear();
  if (edit.settings().swap_question_and_slash && IsOneOf(character, u"/?")) {
    character = character == u'/' ? u'?' : u'/';
  }
  FindTypingPlace(edit, character);
  if (ChoosesConflict(edit, character) && PickConflictAlternative(edit, character)) return;
  if (character < u' ') return;
  const std::u16string word = edit.typing.word;
  // The cursor may be on a label, which can't be typed into. Text goes behind it.
  if (edit.cursor.IsBeforeParagraphStart()) edit.cursor.MoveToParagraphStart();

  const bool lacks_blank = std::exchange(edit.typing.lacks_blank, false);
  const char16_t taken_mark = std::exchange(edit.typing.taken_mark, 0);
  const bool begins_text = IsWordChar(character) || IsOpeningBracket(character);
  if (lacks_blank && begins_text) edit.Type([&] { BringBack(edit, taken_mark); });
  if (IsWordChar(character)) {
    edit.typing.word += character;
    edit.typing.finish_word = ExpandTypedMacro;
  } else {
    ExpandTypedMacro(edit);
    // These marks may be a part of the word; any other character begins a new undo step.
    if (!IsOneOf(character, u"=+,<_.>/?`~\"")) edit.document().Get<UndoHistory>().EndTyping();
  }
  if (IsBlankOfMark(edit, character) || PassBlankOfLiveText(edit, character) ||
      TypeLikeOthers(edit, word, character)) {
    return NoteTypingPlace(edit);
  }
  const bool as_it_stands = edit.typing.plain || ContinuesTyping(edit);
  const bool found_place = !as_it_stands && InsertTypedChar(edit, character);
  if (!found_place) TypePlainChar(edit, character);
  if (found_place) edit.typing.word.clear();  // a dash is no part of one, as a hyphen is
  edit.typing.brought_blanks = found_place ? CountBlanksBefore(edit.cursor) : 0;
  NoteTypingPlace(edit);
}

void ExpandTypedMacro(EditSession& edit) {
  const std::u16string name = std::exchange(edit.typing.word, {});
  if (name.empty()) return;
  std::optional<std::u16string> text = FindMacroText(edit, name);
  if (!text) return;
  const CDocHandle end = GetCaretPlace(edit);
  CDocHandle start(end);
  start.MoveChars(-static_cast<int>(name.size()));
  const std::u16string standing =
      start.GetParagraph().GetPlainText(start.GetCharIndex(), end.GetCharIndex());
  // The name may have been capitalised at the start of a sentence.
  if (ToLowerW(standing) != ToLowerW(name)) return;
  ReplaceAllW(*text, u"{~}", std::u16string(1, kLockSpace));
  // This is an undo step of its own, so that Undo restores the name that was typed.
  edit.document().Get<UndoHistory>().EndTyping();
  const bool is_live = edit.cursor.IsAtDocumentEnd();
  start.SkipToTextChar();
  UnfinishedText::Text* const unfinished = edit.document().Get<UnfinishedText>().FindBegunAt(start);
  edit.Type([&] {
    edit.PlaceCursor(start);
    DeleteChars(edit.cursor, static_cast<int>(name.size()));
    InsertTextAtCursor(edit, *text);
    if (!unfinished) return;
    unfinished->first = edit.cursor;
    unfinished->first.MoveChars(-CountCharacters(*text));
    unfinished->last = LetterBefore(edit.cursor);
  });
  if (is_live) edit.cursor.MoveToDocumentEnd();
}

bool InsertTypedChar(EditSession& edit, char16_t character, MarkToggle toggle) {
  if (edit.cursor.IsBeforeParagraphStart() || edit.cursor.IsPrintCommand()) return false;
  if (!edit.block.IsEmpty() && StandsBetweenWords(character)) {
    const bool holds_words = !std::ranges::all_of(GetBlockText(edit.block), StandsBetweenWords);
    if (holds_words || !edit.block.IsInOneParagraph()) return MarkTypedBlock(edit, character);
    edit.Change([&] { edit.EraseBlock(); });  // another mark stands there
  }
  const bool toggles = toggle == MarkToggle::kAsUserWants && edit.settings().punc_toggle;
  return FindsItsPlace(character) && PlaceTypedMark(edit, character, toggles);
}

void InsertTextAtCursor(EditSession& edit, std::u16string_view text) {
  if (text.empty()) return;
  TakeBackByLine(edit);
  BeginLineBehindAside(edit);
  edit.Change([&] { InsertTyped(edit, text); });
}

}  // namespace quorvex
