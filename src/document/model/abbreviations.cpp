#include "document/model/abbreviations.h"

#include <algorithm>
#include <string>

#include "core/text/chars.h"
#include "core/text/strings.h"

namespace quorvex {

namespace {

/// Abbreviations that aren't words or names at the same time, as "No.", "Mass." and "Jan." are.
constexpr std::u16string_view kAbbreviations[] = {
    u"approx", u"apt",   u"ariz", u"assn", u"assoc", u"aug",  u"ave",  u"bldg", u"blvd", u"bros",
    u"calif",  u"capt",  u"cert", u"cir",  u"cit",   u"cmdr", u"co",   u"colo", u"conn", u"corp",
    u"ct",     u"dept",  u"dist", u"dr",   u"esq",   u"etc",  u"exch", u"feb",  u"fed",  u"fla",
    u"ft",     u"gov",   u"hwy",  u"ibid", u"inc",   u"intl", u"jr",   u"lb",   u"lbs",  u"lt",
    u"ltd",    u"maj",   u"mfg",  u"mich", u"minn",  u"misc", u"mr",   u"mrs",  u"ms",   u"natl",
    u"nos",    u"nov",   u"oct",  u"oz",   u"pkwy",  u"pp",   u"prof", u"pvt",  u"rd",   u"rel",
    u"sen",    u"sept",  u"seq",  u"sgt",  u"sq",    u"sr",   u"st",   u"ste",  u"supp", u"tel",
    u"tenn",   u"thurs", u"tues", u"univ", u"ux",    u"vol",  u"vs",   u"wis"};

/// Whether the word consists of letters with periods: "p.m", "F.B.I" and "Ph.D", but not
/// "example.com".
bool IsLettersWithPeriods(std::u16string_view word) {
  constexpr std::size_t kPeriodAndLetter = 2;
  return word.size() > kPeriodAndLetter && word.rfind(u'.') == word.size() - kPeriodAndLetter;
}

bool IsLetterOrPeriod(char16_t c) { return IsLetter(c) || c == u'.'; }

/// The letters and periods before an index; empty if they follow something else of their word, as
/// in "1st".
std::u16string ReadBack(const CodedText& text, int index) {
  std::u16string word;
  for (index = text.PreviousText(index); IsLetterOrPeriod(text.At(index));
       index = text.PreviousText(index)) {
    word.insert(word.begin(), text.At(index));
  }
  return IsWordChar(text.At(index)) ? std::u16string() : word;
}

/// Whether the character may close the quotation or brackets in which a sentence has ended.
bool ClosesQuotation(char16_t c) {
  return IsClosingBracket(c) || IsClosingQuote(c) || c == u'"' || IsApostrophe(c);
}

/// Whether nothing else of its sentence follows the period at the index.
bool EndsSentence(const CodedText& text, int index) {
  do {
    index = text.NextText(index);
  } while (index < text.size() && ClosesQuotation(text.At(index)));
  return text.At(index) == u' ' && text.At(text.NextText(index)) == u' ';
}

/// Whether what stands before the index ends with a remark that belongs to no sentence, such as
/// "[LAUGHTER]" behind "Thank you."
bool EndsWithRemark(const CodedText& text, int index) {
  do {
    index = text.PreviousText(index);
  } while (index != -1 && text.At(index) == u' ');
  if (index == -1 || !IsOneOf(text.At(index), u")]")) return false;
  const char16_t opening = text.At(index) == u')' ? u'(' : u'[';
  while (index != -1 && text.At(index) != opening) index = text.PreviousText(index);
  if (index == -1) return false;
  const int before = FindEndOfSentence(text, index);
  return before == -1 || (IsClosingPunctuation(text.At(before)) && !IsOfAbbreviation(text, before));
}

}  // namespace

bool IsAbbreviated(std::u16string_view word) {
  return IsLettersWithPeriods(word) || word == u"al" ||  // "Al" is a name
         std::ranges::find(kAbbreviations, ToLowerW(std::u16string(word))) !=
             std::end(kAbbreviations);
}

bool IsOfAbbreviation(const CodedText& text, int index) {
  if (text.At(index) != u'.') return false;
  const std::u16string word = ReadBack(text, index);
  return !word.empty() && word.back() != u'.' && IsAbbreviated(word);
}

bool IsPeriodInWord(const CodedText& text, int index) {
  if (text.At(index) != u'.') return false;
  int end = text.NextText(index);
  if (!IsLetter(text.At(end))) return IsOfAbbreviation(text, index) && !EndsSentence(text, index);
  while (IsLetterOrPeriod(text.At(end))) end = text.NextText(end);
  std::u16string word = ReadBack(text, end);
  while (word.ends_with(u'.')) word.pop_back();
  return IsLettersWithPeriods(word);
}

bool FollowsAbbreviation(const CDocHandle& at) {
  const CodedText& text = at.GetParagraph().text();
  return IsOfAbbreviation(text, text.PreviousText(at.GetCharIndex()));
}

int FindEndOfSentence(const CodedText& text, int index) {
  do {
    index = text.PreviousText(index);
  } while (index != -1 && (text.At(index) == u' ' || ClosesQuotation(text.At(index))));
  return index;
}

std::u16string_view WithoutSecondPeriod(std::u16string_view text, const CDocHandle& at) {
  const CodedText& present = at.GetParagraph().text();
  const int next = present.SkipCodes(at.GetCharIndex());
  const bool is_second = text.ends_with(u'.') && present.At(next) == u'.' &&
                         present.At(present.NextText(next)) != u'.';
  return text.substr(0, text.size() - (is_second ? 1 : 0));
}

bool HasEndOfSentence(const CDocHandle& at, char16_t mark) {
  const CodedText& text = at.GetParagraph().text();
  const int last = FindEndOfSentence(text, at.GetCharIndex());
  // "Inc." needs no other period, but a question mark.
  return last == -1 || EndsWithRemark(text, at.GetCharIndex()) ||
         (IsClosingPunctuation(text.At(last)) && (mark == u'.' || !IsOfAbbreviation(text, last)));
}

}  // namespace quorvex
