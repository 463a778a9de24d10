#include "editor/typing/typed_text.h"

#include <utility>

#include "core/language/words.h"
#include "core/text/chars.h"
#include "core/text/strings.h"
#include "document/editing/letter_case.h"
#include "document/editing/text_edit.h"
#include "document/model/word_moves.h"
#include "editor/blocks/block_marks.h"
#include "editor/blocks/marking.h"
#include "editor/typing/mark_placement.h"

namespace quorvex {

namespace {

bool IsOneOf(char16_t c, std::u16string_view set) {
  return set.find(c) != std::u16string_view::npos;
}
bool IsOnWord(const CDocHandle& at) { return !at.IsAtParagraphEnd() && IsWordChar(at.GetChar()); }

// Plain text --------------------------------------------------------------------------------------

/// "The" behind a word that was typed in front of it becomes "the".
void LowercaseFormerStart(CDocHandle& at) {
  std::u16string word = GetWordAt(at);
  word.resize(std::min(word.find(u'-'), word.size()));
  if (word.empty() || word == ToUpperW(word)) return;
  if (SpellCheckWord(WStringToStdString(ToLowerW(word)))) LowercaseChar(at);
}

void InsertTyped(EditSession& edit, std::u16string_view text) {
  CDocHandle& cursor = edit.cursor;
  const bool was_sentence_start = IsSentenceStart(cursor);
  InsertTypedText(cursor, text, kTypedText);
  if (edit.settings().autocap) {
    CDocHandle first(cursor);
    first.MoveChars(-static_cast<int>(text.size()));
    CapitalizeSentenceStart(first);
  }
  cursor.SkipToTextChar();
  if (was_sentence_start && IsWordChar(text.front())) LowercaseFormerStart(cursor);
}

// Marks -------------------------------------------------------------------------------------------

/// What has a form of its own: steno, the texts of a conflict, a field.
bool IsWhole(int type) { return type == kUntranslated || type == kConflict || type == kFieldText; }

/// Takes the marks and blanks before the position out of the text.
std::u16string TakeMarksBefore(CDocHandle& at) {
  std::u16string marks;
  while (!at.IsAtParagraphTextStart() && StandsBetweenWords(at.GetPreviousChar())) {
    CDocHandle before(at);
    before.MoveChars(-1);
    if (before.GetChar() != u' ' && IsWhole(before.GetTextType())) break;
    marks.insert(marks.begin(), before.GetChar());
    at = before;
  }
  DeleteChars(at, static_cast<int>(marks.size()));
  return marks;
}

bool PlaceTypedMark(EditSession& edit, char16_t mark) {
  CDocHandle& cursor = edit.cursor;
  const char16_t before = cursor.GetPreviousChar();
  const bool inside_word = IsOnWord(cursor) && IsWordChar(before) && before != u'\'';
  if (inside_word && (!edit.settings().move_punc_left || edit.typing.in_word)) return false;

  const auto recording = edit.RecordUndo(UndoHistory::Step::kTyping);
  if (inside_word) MoveWord(cursor, false);
  MarkContext context{.text = TakeMarksBefore(cursor)};
  context.at_text_start = cursor.IsAtParagraphTextStart();
  PlaceMark(context, mark, GetMarkFormat(mark, edit.document()), edit.settings().punc_toggle);

  cursor.SkipToTextChar();
  if (context.lowercase_next) LowercaseWordStart(cursor);
  if (context.capitalize_next && context.text != u" " && !cursor.IsAtParagraphEnd()) {
    CapitalizeChar(cursor);
  }
  if (!context.text.empty()) InsertTyped(edit, context.text);
  if (context.binds) {
    // The next key binds the next two words.
    cursor.MoveChars(1);
    MoveWord(cursor, true);
  }
  edit.AfterCursorMove();
  return true;
}

bool MarkTypedBlock(EditSession& edit, char16_t mark) {
  const auto recording = edit.RecordUndo();
  CDocHandle start(edit.block.start());
  CDocHandle end(edit.block.end());
  if (start.IsBeforeParagraphStart()) start.MoveToParagraphStart();
  start.SkipToTextChar();
  if (end.IsBeforeParagraphStart()) end.MoveChars(-1);
  while (!end.IsAtParagraphTextStart() && end.GetPreviousChar() == u' ') end.MoveChars(-1);
  edit.block.Clear();
  edit.marking = false;
  if (!start.IsBefore(end)) return true;
  const bool marked = MarkBlockWith(mark, start, end, GetMarkFormat(mark, edit.document()),
                                    edit.settings().stitch_mode);
  if (marked) edit.AfterCursorMove();
  return marked;
}

// Keys --------------------------------------------------------------------------------------------

/// A word that names a macro becomes its text as soon as it is finished.
void ExpandTypedMacro(EditSession& edit) {
  const std::u16string name = std::exchange(edit.typing.word, {});
  if (name.empty()) return;
  std::optional<std::u16string> text = edit.host().FindMacroText(name);
  if (!text) return;
  CDocHandle start(edit.cursor);
  start.MoveChars(-static_cast<int>(name.size()));
  if (start.GetParagraph().GetPlainText(start.GetCharIndex(), edit.cursor.GetCharIndex()) != name) {
    return;
  }
  const auto recording = edit.RecordUndo();
  DeleteChars(start, static_cast<int>(name.size()));
  ReplaceAllW(*text, u"{~}", std::u16string(1, kLockSpace));
  InsertTextAtCursor(edit, *text);
}

bool ChoosesConflict(const EditSession& edit, char16_t character) {
  if (edit.typing.plain || !IsOneOf(character, u"0123456789)!@#$%^&*(")) return false;
  const CDocHandle& cursor = edit.cursor;
  if (cursor.IsBeforeParagraphStart()) return true;
  const int type = cursor.GetTextType();
  return !cursor.IsAtParagraphEnd() &&
         (type == kConflict || type == kUserSelected || type == kAutoSelected);
}

void TypePlainChar(EditSession& edit, char16_t character) {
  const bool replaces_block = edit.block.Exists() && !edit.marking;
  if (replaces_block && !edit.block.IsEmpty() && !ConfirmBlockDeletion(edit)) return;

  const auto recording = edit.RecordUndo(UndoHistory::Step::kTyping);
  if (replaces_block) EraseBlock(edit);
  edit.typing.suggested = false;
  InsertTyped(edit, std::u16string(1, character));

  TypingState& typing = edit.typing;
  const bool is_letter = IsWordChar(character);
  if (is_letter) {
    if (typing.plain) typing.typed_word += character;
  } else {
    typing.typed_word.clear();
    typing.replaced_word.clear();
  }
  typing.in_word = is_letter && IsOnWord(edit.cursor);
  if (typing.in_word && !edit.settings().insert_mode) DeleteChars(edit.cursor, 1);
  edit.AfterCursorMove();
}

}  // namespace

void TypeChar(EditSession& edit, char16_t character) {
  if (edit.settings().reverse_q_slash && IsOneOf(character, u"/?")) {
    character = character == u'/' ? u'?' : u'/';
  }
  if (ChoosesConflict(edit, character) && edit.host().PickConflictAlternative(character)) return;
  if (character < u' ' || edit.cursor.IsBeforeParagraphStart()) return;

  if (IsWordChar(character)) {
    edit.typing.word += character;
  } else {
    ExpandTypedMacro(edit);
    // Marks belong to the word that is being typed; what follows is undone by itself.
    if (!IsOneOf(character, u"=+,<_.>/?`~\"")) edit.document().Get<UndoHistory>().EndTyping();
  }
  if (edit.typing.plain || !InsertTypedChar(edit, character)) TypePlainChar(edit, character);
}

bool InsertTypedChar(EditSession& edit, char16_t character) {
  if (edit.cursor.IsBeforeParagraphStart() || edit.cursor.IsPrintCommand()) return false;
  if (!edit.block.IsEmpty() && StandsBetweenWords(character)) {
    return MarkTypedBlock(edit, character);
  }
  return FindsItsPlace(character) && PlaceTypedMark(edit, character);
}

void InsertTextAtCursor(EditSession& edit, std::u16string_view text) {
  if (text.empty()) return;
  const auto recording = edit.RecordUndo(UndoHistory::Step::kTyping);
  InsertTyped(edit, text);
  edit.AfterCursorMove();
}

}  // namespace quorvex
