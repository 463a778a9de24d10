#include "translation/text/open_marks.h"

#include <string>

#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/eng_doc.h"
#include "document/notes/begun_paragraphs.h"

namespace quorvex {

namespace {

struct MarkPair {
  std::u16string opening;
  std::u16string closing;
};

bool IsQuotationMark(char16_t c) { return c == u'"' || c == u'\''; }

bool IsLetterOrDigit(char16_t c) { return IsLetter(c) || IsDigitChar(c); }

/// Whether the apostrophe belongs to a word, as in "don't", "the boys'" and "'til". A quotation
/// mark has a stroke of its own, or somebody has typed it at the edge of a word.
bool IsOfWord(const CParagraph& paragraph, int index) {
  const CodedText& text = paragraph.text();
  if (text.At(index) != u'\'') return false;
  if (IsTypedText(paragraph.GetRunAttributesAt(index).type)) {
    return IsLetterOrDigit(text.At(text.PreviousText(index))) &&
           IsLetterOrDigit(text.At(text.NextText(index)));
  }
  return IsLetterOrDigit(text.At(index - 1)) || IsLetterOrDigit(text.At(index + 1));
}

/// Whether a mark that looks the same at both ends opens: it stands in front of a word then. Where
/// neither side tells, the second of two closes. Behind a number it means inches.
bool Opens(const CodedText& text, int index, int end, bool is_open) {
  int before = text.PreviousText(index);
  while (before != -1 && IsQuotationMark(text.At(before))) before = text.PreviousText(before);
  int after = text.NextText(index);
  while (after < end && IsQuotationMark(text.At(after))) after = text.NextText(after);
  const bool follows_gap = IsSpaceOrLockspace(text.At(before)) || IsOpeningBracket(text.At(before));
  const bool precedes_gap =
      after >= end || IsSpaceOrLockspace(text.At(after)) || IsOneOf(text.At(after), u".,?!:;)]");
  if (follows_gap != precedes_gap) return follows_gap;
  return !is_open && !IsDigitChar(text.At(before));
}

bool IsLeftOpen(const CEngDoc& document, const CParagraph& paragraph, int end,
                const MarkPair& pair) {
  const CParagraph* const before = FindSpeechBefore(document, paragraph);
  bool is_open = before && IsLeftOpen(document, *before, before->GetTextLength(), pair);
  const CodedText& text = paragraph.text();
  const auto has = [&text](int index, const std::u16string& mark) {
    return !mark.empty() && text.units().compare(index, mark.size(), mark) == 0;
  };
  for (int i = text.SkipCodes(0); i < end; i = text.NextText(i)) {
    if (pair.opening != pair.closing) {
      is_open = has(i, pair.opening) || (is_open && !has(i, pair.closing));
    } else if (has(i, pair.opening) && !IsOfWord(paragraph, i)) {
      is_open = Opens(text, i, end, is_open);
    }
  }
  return is_open;
}

}  // namespace

const CParagraph* FindSpeechBefore(const CEngDoc& document, const CParagraph& paragraph) {
  if (paragraph.GetStrokes() > 0 || paragraph.GetLabel() != 0) return nullptr;
  const CParagraph* const before = paragraph.Previous();
  if (before && !before->IsPrintCommand() && before->GetPlainText().ends_with(u' ')) return before;
  return FindSpeechBeforeAside(document, paragraph);
}

bool HasOpenMark(const CDocHandle& at, std::string_view opening, std::string_view closing) {
  const auto read = [](std::string_view mark) {
    return StdStringToWString(TrimBlanks(std::string(mark)));
  };
  return IsLeftOpen(at.GetDocument(), at.GetParagraph(), at.GetCharIndex(),
                    {read(opening), read(closing)});
}

}  // namespace quorvex
