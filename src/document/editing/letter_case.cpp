#include "document/editing/letter_case.h"

#include "core/language/words.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "document/eng_doc.h"

namespace quorvex {

void SetChar(CDocHandle& at, char16_t character) {
  at.GetParagraph().SetCharAt(at.GetCharIndex(), character);
}

void CapitalizeChar(CDocHandle& at) {
  CDocHandle letter(at);
  if (IsApostrophe(letter.GetChar()))
    letter.SetCharIndex(letter.GetParagraph().text().NextText(at.index()));
  SetChar(letter, ToUpperChar(letter.GetChar()));
}

void LowercaseChar(CDocHandle& at) { SetChar(at, ToLowerChar(at.GetChar())); }

void ChangeCharCase(CDocHandle& at, CaseChange change) {
  const char16_t letter = at.GetChar();
  const bool upper =
      change == CaseChange::kUpper || (change == CaseChange::kOther && IsLowerLetter(letter));
  SetChar(at, upper ? ToUpperChar(letter) : ToLowerChar(letter));
}

bool IsSentenceStart(const CDocHandle& at) {
  const CParagraph& paragraph = at.GetParagraph();
  const int letter = paragraph.text().SkipCodes(at.GetCharIndex());
  if (at.IsBeforeParagraphStart() || at.IsPrintCommand() || letter >= paragraph.GetTextLength()) {
    return false;
  }
  std::u16string before;  // the three characters before the letter, the nearest one first
  for (int i = paragraph.text().PreviousText(letter); i != -1 && before.size() < 3;
       i = paragraph.text().PreviousText(i)) {
    const char16_t character = paragraph.GetCharAt(i);
    if (character != u'"' && character != u'\'') before += character;
  }
  if (paragraph.text().PreviousText(letter) == -1) {
    const int base = at.GetFormatDefinition().base;
    return base != kPghFixed && base != kPghCaption;
  }
  return before.size() == 3 && before[0] == u' ' && before[1] == u' ' && before[2] != u'-' &&
         IsClosingPunctuation(before[2]);
}

void CapitalizeSentenceStart(CDocHandle& at) {
  if (!IsSentenceStart(at)) return;
  CDocHandle letter(at);
  letter.SkipToTextChar();
  if (!IsUpperLetter(letter.GetChar())) CapitalizeChar(letter);
}

void LowercaseWordStart(CDocHandle& at) {
  const CodedText& text = at.GetParagraph().text();
  std::u16string word;
  bool in_capitals = true;
  CDocHandle letter(at);
  letter.SkipToTextChar();
  for (int i = letter.GetCharIndex(); i < text.size() && IsWordCharNotHyphen(text.At(i));
       i = text.NextText(i)) {
    word += text.At(i);
    in_capitals = in_capitals && IsUpperLetter(text.At(i));
  }
  if (word.empty() || (in_capitals && word.size() > 1)) return;
  if (!KeepsCapitalization(WStringToStdString(word))) LowercaseChar(letter);
}

}  // namespace quorvex
