#include "editor/suggest/word_in_text.h"

#include "core/text/chars.h"
#include "document/model/paragraph.h"
#include "document/model/word_moves.h"

namespace quorvex {

std::optional<WordInText> WordInText::At(CDocHandle at) {
  if (at.IsBeforeParagraphStart()) return {};
  const CodedText& text = at.GetParagraph().text();
  int start = text.SkipCodes(at.index());
  if (!IsWordChar(text.At(start))) return {};
  for (int i = start; i != -1 && IsWordChar(text.At(i)); i = text.PreviousText(i)) start = i;
  at.SetCharIndex(start);
  return WordInText{at, GetWordAt(at)};
}

std::optional<WordInText> WordInText::Next() const {
  const CodedText& coded = start.GetParagraph().text();
  int i = start.index();
  while (i < coded.size() && IsWordChar(coded.At(i))) i = coded.NextText(i);
  while (i < coded.size() && !IsWordChar(coded.At(i))) i = coded.NextText(i);
  return At({start.GetDocument(), start.GetParagraph(), i});
}

std::optional<WordInText> WordInText::Previous() const {
  const CodedText& coded = start.GetParagraph().text();
  int i = coded.PreviousText(start.index());
  while (i != -1 && !IsWordChar(coded.At(i))) i = coded.PreviousText(i);
  return At({start.GetDocument(), start.GetParagraph(), i});
}

std::u16string WordInText::GapTo(const WordInText& later) const {
  return start.GetParagraph().GetPlainText(start.index(), later.start.index()).substr(text.size());
}

}  // namespace quorvex
