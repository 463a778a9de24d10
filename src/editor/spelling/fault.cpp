#include "editor/spelling/fault.h"

#include "command_ids.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/surrogates.h"
#include "document/model/text_codes.h"
#include "editor/dictionary/define_global.h"
#include "editor/paragraph_styles.h"
#include "editor/typing/deleting.h"
#include "editor/typing/replacing.h"

namespace quorvex {
namespace {

CDocHandle EndOf(const Fault& fault) {
  CDocHandle end(fault.start);
  end.SkipToTextChar();
  if (!fault.written.empty()) end.MoveChars(CountCharacters(fault.written));
  end.SkipToTextChar();
  return end;
}

void GoToStart(EditSession& edit, const Fault& fault) {
  edit.ClearBlock();
  edit.PlaceCursor(fault.start);
}

void Replace(EditSession& edit, const Fault& fault, std::u16string text) {
  // A dash must not begin a line, so it is bound to the word before it.
  if (text.starts_with(u"--")) text.insert(0, 1, kLockSpace);
  if (EndOf(fault).IsAtParagraphEnd()) text.erase(text.find_last_not_of(u' ') + 1);
  edit.Move([&] { GoToStart(edit, fault); });
  edit.Change(
      [&] { edit.PlaceCursor(ReplaceChars(edit.cursor, CountCharacters(fault.written), text)); });
}

void ReplaceFromHereOn(EditSession& edit, const Fault& fault, const std::u16string& text) {
  EntryDefinition global;
  global.find_text = WStringToStdString(fault.text);
  global.entry.text = WStringToStdString(text);
  const bool fits_code_page = StdStringToWString(global.find_text) == fault.text &&
                              StdStringToWString(global.entry.text) == text;
  if (!fits_code_page) return Replace(edit, fault, text);
  edit.Move([&] { GoToStart(edit, fault); });
  DefineGlobal(edit, global, {});
}

void Delete(EditSession& edit, const Fault& fault) {
  if (fault.kind == FaultKind::kPunctuation) return Replace(edit, fault, {});
  edit.Move([&] { GoToStart(edit, fault); });
  IsParagraphFault(fault.kind) ? JoinParagraph(edit) : DeleteWord(edit);
}

int ChangeParagraph(EditSession& edit, const Fault& fault, ParagraphChoice choice) {
  edit.Move([&] { GoToStart(edit, fault); });
  if (choice == ParagraphChoice::kAskForType) return cmd::kParagraphFormat;
  if (choice == ParagraphChoice::kSpeaker) return cmd::kSpeakerStyle;
  ChangeParagraphStyle(edit, static_cast<int>(choice));
  return 0;
}

}  // namespace

bool Fault::IsStillThere() const {
  if (IsParagraphFault(kind)) return start.IsBeforeParagraphStart();
  if (!StandsAt(start, written)) return false;
  const CDocHandle end = EndOf(*this);
  if (end.IsAtParagraphEnd()) return true;
  const char16_t next = end.GetChar();
  if (written.empty()) return false;
  return IsLiteralMark(next) || IsWordCharNotHyphen(next) == (kind == FaultKind::kPunctuation);
}

void ShowFault(EditSession& edit, const Fault& fault) {
  edit.Move([&] {
    edit.ClearBlock();
    if (!fault.IsStillThere()) return edit.MoveCursorTo(fault.start);
    CDocHandle from(fault.start);
    CDocHandle to = EndOf(fault);
    if (IsParagraphFault(fault.kind)) {
      to.MoveToParagraphStart();
      if (CParagraph* before = from.GetParagraph().Previous()) {
        from.MoveTo(*before, before->GetTextLength());
      }
    }
    edit.MoveCursorTo(to);
    edit.Select(from, to);
  });
}

int CorrectFault(EditSession& edit, const Fault& fault, const SpellChoice& choice) {
  switch (choice.action) {
    case SpellAction::kChange:
      Replace(edit, fault, choice.replacement);
      return 0;
    case SpellAction::kChangeAll:
      ReplaceFromHereOn(edit, fault, choice.replacement);
      return 0;
    case SpellAction::kDelete:
      Delete(edit, fault);
      return 0;
    case SpellAction::kParagraph:
      return ChangeParagraph(edit, fault, choice.paragraph);
    case SpellAction::kGlobal:
      edit.Move([&] {
        GoToStart(edit, fault);
        if (edit.cursor.IsBeforeParagraphStart()) edit.cursor.MoveToParagraphStart();
      });
      return cmd::kGlobal;
    default:
      return 0;
  }
}

}  // namespace quorvex
