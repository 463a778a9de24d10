#include "editor/typing/replacing.h"

#include "core/text/surrogates.h"
#include "document/editing/text_edit.h"

namespace quorvex {

CDocHandle ReplaceChars(CDocHandle& at, int count, std::u16string_view text, int type) {
  if (at.IsBeforeParagraphStart()) at.MoveToParagraphStart();
  at.SkipToTextChar();
  ReplaceWithTypedText(at, count, text, type);
  CDocHandle start(at);
  start.MoveChars(-CountCharacters(text));
  return start;
}

bool StandsAt(const CDocHandle& at, std::u16string_view text) {
  const CodedText& coded = at.GetParagraph().text();
  int index = at.index() < 0 ? 0 : at.index();
  for (const char16_t unit : text) {
    index = coded.SkipCodes(index);
    if (index >= coded.size() || coded.At(index++) != unit) return false;
  }
  return true;
}

}  // namespace quorvex
