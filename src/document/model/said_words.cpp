#include "document/model/said_words.h"

#include "core/language/sentence_end.h"
#include "core/language/word_class.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "document/eng_doc.h"
#include "document/model/abbreviations.h"

namespace quorvex {

namespace {

/// Whether no letter follows: "4:15, " and not "2,000".
bool EndsWord(const CodedText& text, int index) {
  const int next = text.NextText(index);
  return next >= text.size() || IsSpaceOrLockspace(text.At(next));
}

/// Whether the period of "p.m." ends a sentence, too. Only the gap behind it tells.
bool AlsoEndsSentence(const CodedText& text, int period) {
  const int next = text.NextText(period);
  const int second = next < text.size() ? text.NextText(next) : next;
  return second < text.size() && text.At(next) == u' ' && text.At(second) == u' ' &&
         IsOfAbbreviation(text, period);
}

}  // namespace

bool IsOfNumberSign(const CParagraph& paragraph, int period) {
  constexpr std::u16string_view kSign = u" No";
  const std::u16string text = paragraph.GetPlainText(0, period);
  return text.size() > kSign.size() && text.ends_with(kSign) &&
         IsLetter(text[text.size() - kSign.size() - 1]);
}

bool StandsForItself(const CParagraph& paragraph, int index) {
  const CodedText& text = paragraph.text();
  if (AlsoEndsSentence(text, index)) return true;
  const int type = paragraph.GetRunAttributesAt(index).type;
  if (IsTypedText(type)) {
    return EndsWord(text, index) && !IsOfAbbreviation(text, index) &&
           !IsOfNumberSign(paragraph, index);
  }
  return (index > 0 && !text.IsTextAt(index - 1)) || type == kAutoText;
}

void ForEachSaidWord(const CParagraph& paragraph, int end,
                     const std::function<void(const std::string& word, char16_t mark)>& use) {
  const CodedText& text = paragraph.text();
  std::string word;
  const auto finish = [&](char16_t mark) {
    use(word, mark);
    word.clear();
  };
  for (int i = text.SkipCodes(0); i < end; i = text.NextText(i)) {
    const std::u16string_view letter = text.CharacterAt(i);
    const bool ends_sentence = IsOneOf(letter.front(), u".?!") && StandsForItself(paragraph, i);
    if (ends_sentence || (letter.front() == u',' && !word.empty() && EndsWord(text, i))) {
      finish(letter.front());
    } else if (!IsSpaceOrLockspace(letter.front())) {
      word += WStringToStdString(std::u16string(letter));
    } else if (!word.empty()) {
      finish(0);
    }
  }
  if (!word.empty()) finish(0);
}

char16_t FindMarkOfSentence(const CDocHandle& end) {
  const CParagraph& paragraph = end.GetParagraph();
  const bool has_mark = end.GetFormatDefinition().flags & kPghAutoPunctuate;
  if (!has_mark || !IsShortParagraph(paragraph.GetPlainText().size())) return 0;
  std::string found;
  int state = 0;
  ForEachSaidWord(paragraph, end.index(), [&](const std::string& word, char16_t mark) {
    if (found.empty()) found = FollowSentence(word, GuessWordClass(word), state);
    if (!IsOneOf(mark, u".?!")) return;
    found.clear();
    state = 0;
  });
  return found.empty() ? u'\0' : ByteToWide(found.front());
}

}  // namespace quorvex
