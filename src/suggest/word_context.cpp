#include "suggest/word_context.h"

#include <algorithm>

#include "core/language/word_class.h"
#include "core/language/words.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "document/editing/letter_case.h"
#include "document/model/paragraph.h"
#include "document/model/word_moves.h"
#include "settings/values/paragraph_format.h"

namespace quorvex {
namespace {

bool IsPassedOver(char16_t c) {
  return IsSpaceOrLockspace(c) || std::u16string_view(u"\"()[]{}'").find(c) != std::u16string::npos;
}

int EdgeBefore(const CParagraph* paragraph) {
  return paragraph && paragraph->GetFormat() == kQuestionFormat ? kQuestionEdge : kStatementEdge;
}

/// The class of the mark or word that the position stands in.
int ClassAt(CDocHandle at) {
  const char16_t c = at.GetChar();
  if (c == u',') return kComma;
  if (c == u'?') return kQuestionEdge;
  if (c == u'-') return kDash;
  if (IsClosingPunctuation(c)) return kStatementEdge;
  if (IsDigitChar(c)) return kDigits;
  if (!IsWordChar(c)) return kUnknownClass;
  while (!at.IsAtParagraphTextStart() && IsWordChar(at.GetPreviousChar())) at.MoveChars(-1);
  std::string word = WStringToStdString(GetWordAt(at));
  // The translator looks at words as the dictionary has them, without the capital of a sentence's
  // start, and the class must be the same here.
  if (IsSentenceStart(at) && !KeepsCapitalization(word)) word = ToLowerCase(word);
  return GuessWordClass(word);
}

}  // namespace

int GetContextBeforeBlock(const CDocHandle& start) {
  const CodedText& text = start.GetParagraph().text();
  int index = start.IsBeforeParagraphStart() ? -1 : text.PreviousText(start.index());
  while (index != -1 && IsPassedOver(text.At(index))) index = text.PreviousText(index);
  if (index == -1) return EdgeBefore(start.paragraph());
  return ClassAt({start.GetDocument(), start.GetParagraph(), index});
}

int GetContextAfterBlock(const CDocHandle& end) {
  if (end.IsBeforeParagraphStart()) return EdgeBefore(end.paragraph());
  const CodedText& text = end.GetParagraph().text();
  int index = text.SkipCodes(end.index());
  while (index < text.size() && IsPassedOver(text.At(index))) index = text.NextText(index);
  if (index >= text.size()) return EdgeBefore(end.GetParagraph().Next());
  return ClassAt({end.GetDocument(), end.GetParagraph(), index});
}

}  // namespace quorvex
