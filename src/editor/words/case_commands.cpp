#include "editor/words/case_commands.h"

#include <algorithm>

#include "core/language/words.h"
#include "core/text/chars.h"
#include "document/model/word_moves.h"
#include "editor/blocks/marked_stretches.h"
#include "editor/blocks/marking.h"

namespace quorvex {
namespace {

std::u16string InNextCase(const std::u16string& text) {
  const bool has_capitals = std::ranges::any_of(text, [](char16_t c) { return IsUpperLetter(c); });
  const bool has_small =
      std::ranges::any_of(text, [](char16_t c) { return c != u'\'' && IsLowerLetter(c); });
  if (!has_capitals) return CapitalizeWords(text);
  return has_small ? ToUpperW(text) : ToLowerW(text);
}

void Overwrite(CDocHandle at, std::u16string_view text) {
  for (const char16_t unit : text) {
    at.SetCharIndex(at.GetParagraph().text().SkipCodes(std::max(at.index(), 0)));
    if (at.IsAtParagraphEnd()) return;
    if (at.GetChar() != unit) SetChar(at, unit);
    at.SetCharIndex(at.index() + 1);
  }
}

}  // namespace

void ChangeCase(EditSession& edit, CaseChange change) {
  if (DropLostBlock(edit)) return;
  if (edit.block.IsEmpty() && edit.cursor.IsBeforeParagraphStart()) return;
  edit.Change([&] {
    if (edit.block.IsEmpty()) {
      if (!edit.cursor.IsAtParagraphEnd()) ChangeCharCase(edit.cursor, change);
      MoveWord(edit.cursor, true);
      return;
    }
    ForEachStretch(edit.block, [change](Stretch& stretch) {
      // A print command's text may be the name of a file, whose case matters.
      if (stretch.start.IsPrintCommand()) return;
      for (; stretch.start.IsBefore(stretch.end); stretch.start.MoveChars(1)) {
        ChangeCharCase(stretch.start, change);
      }
    });
    edit.PlaceCursor(edit.block.end());
  });
}

void ToggleCase(EditSession& edit) {
  if (edit.block.IsEmpty()) return ChangeCase(edit, CaseChange::kOther);
  if (!edit.block.IsInOneParagraph()) return edit.window().Beep();
  edit.Change([&] {
    const TextBlock block = edit.block;
    Overwrite(block.start(), InNextCase(GetBlockText(block)));
    edit.PlaceCursor(block.end());
    edit.Select(block.start(), block.end());
  });
}

}  // namespace quorvex
