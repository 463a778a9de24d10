#include "document/editing/letter_case.h"

#include <algorithm>

#include "core/language/words.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "document/editing/split_join.h"
#include "document/eng_doc.h"
#include "document/job/source_entries.h"
#include "document/model/translation_moves.h"

namespace quorvex {

namespace {

enum class OwnCase { kUnknown, kSmall, kCapital };

/// Whether a word stands with a capital within a sentence elsewhere, as only names do.
bool IsNameElsewhere(const CDocHandle& letter) {
  const CParagraph& own = letter.GetParagraph();
  std::u16string word = own.GetPlainText(letter.GetCharIndex());
  const auto is_behind = [](char16_t unit) { return !IsWordCharNotHyphen(unit); };
  word.erase(std::ranges::find_if(word, is_behind), word.end());
  const std::size_t place = own.GetPlainText(0, letter.GetCharIndex()).size();
  if (word.empty() || !IsUpperLetter(word.front())) return false;
  for (const CParagraph* at = &letter.GetDocument().GetFirstParagraph(); at; at = at->Next()) {
    const std::u16string text = at->GetPlainText();
    for (std::size_t i = 0; (i = text.find(word, i)) != text.npos; i += word.size()) {
      const std::size_t end = i + word.size();
      const bool is_whole = end == text.size() || !IsWordChar(text[end]);
      const bool follows_word =
          i > 1 && text[i - 1] == u' ' && (IsWordChar(text[i - 2]) || text[i - 2] == u',');
      if (is_whole && follows_word && !(at == &own && i == place)) return true;
    }
  }
  return false;
}

/// How strokes have written the first letter of a word, which the program may have made a capital
/// since.
OwnCase FindWrittenCase(const CDocHandle& letter) {
  const SourceEntries* const entries = letter.GetDocument().Find<SourceEntries>();
  const TextSteno steno = GetSteno(letter);
  if (!entries || steno.keys.empty()) return OwnCase::kUnknown;
  const SourceEntry* const entry = entries->FindLongest(steno.keys, steno.layout);
  if (!entry || entry->key != steno.keys) return OwnCase::kUnknown;

  const CodedText& text = letter.GetParagraph().text();
  const int stroke = letter.GetStrokeRange().first;
  std::u16string begun;  // what these strokes have of the word
  for (int i = letter.GetCharIndex(); i < text.size() && IsWordCharNotHyphen(text.At(i));
       i = text.NextText(i)) {
    if (letter.GetParagraph().GetStrokeNumberAt(i).first == stroke) begun += text.At(i);
  }
  std::string word = WStringToStdString(begun);
  if (word.empty()) return OwnCase::kUnknown;
  if (entry->text.starts_with(word)) return OwnCase::kCapital;
  if (entry->text.find(word) != std::string::npos) return OwnCase::kUnknown;
  word[0] = ToLowerChar(word[0]);
  return entry->text.find(word) != std::string::npos ? OwnCase::kSmall : OwnCase::kUnknown;
}

OwnCase FindOwnCase(const CDocHandle& letter) {
  const OwnCase written = FindWrittenCase(letter);
  const bool is_typed = written == OwnCase::kUnknown && IsTypedText(letter.GetTextType());
  return is_typed && IsNameElsewhere(letter) ? OwnCase::kCapital : written;
}

}  // namespace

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

void JoinWords(CDocHandle at) {
  SpaceSeam(at);
  while (!at.IsAtParagraphEnd() && at.GetChar() == u' ') at.MoveChars(1);
  IsSentenceStart(at) ? CapitalizeSentenceStart(at) : LowercaseWordStart(at);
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
  const OwnCase own_case = FindOwnCase(letter);
  const bool keeps_capital = own_case == OwnCase::kUnknown
                                 ? KeepsCapitalization(WStringToStdString(word))
                                 : own_case == OwnCase::kCapital;
  if (!keeps_capital) LowercaseChar(letter);
}

bool IsWrittenAsName(const CDocHandle& at) { return FindOwnCase(at) == OwnCase::kCapital; }

}  // namespace quorvex
