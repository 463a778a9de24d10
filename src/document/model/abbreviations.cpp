#include "document/model/abbreviations.h"

#include <algorithm>
#include <string>

#include "core/text/chars.h"
#include "core/text/strings.h"

namespace quorvex {

namespace {

/// Abbreviations that aren't words or names at the same time, as "No.", "Mass." and "Jan." are.
constexpr std::u16string_view kAbbreviations[] = {
    u"approx", u"apt",  u"assn", u"ave", u"blvd", u"bros", u"capt", u"cit", u"co",
    u"corp",   u"dept", u"dr",   u"esq", u"etc",  u"ft",   u"ibid", u"inc", u"jr",
    u"lb",     u"lbs",  u"lt",   u"ltd", u"mr",   u"mrs",  u"ms",   u"oz",  u"prof",
    u"rd",     u"rel",  u"seq",  u"sgt", u"sr",   u"st",   u"ux",   u"vs"};

/// Whether the word consists of letters with periods: "p.m", "F.B.I" and "Ph.D", but not
/// "example.com".
bool IsLettersWithPeriods(std::u16string_view word) {
  constexpr std::size_t kPeriodAndLetter = 2;
  return word.size() > kPeriodAndLetter && word.rfind(u'.') == word.size() - kPeriodAndLetter;
}

}  // namespace

bool IsOfAbbreviation(const CodedText& text, int index) {
  if (text.At(index) != u'.') return false;
  std::u16string word;
  for (index = text.PreviousText(index); IsLetter(text.At(index)) || text.At(index) == u'.';
       index = text.PreviousText(index)) {
    word.insert(word.begin(), text.At(index));
  }
  if (word.empty() || word.back() == u'.' || IsWordChar(text.At(index))) return false;  // "1st."
  return IsLettersWithPeriods(word) || word == u"al" ||  // "Al" is a name
         std::ranges::find(kAbbreviations, ToLowerW(word)) != std::end(kAbbreviations);
}

bool FollowsAbbreviation(const CDocHandle& at) {
  const CodedText& text = at.GetParagraph().text();
  return IsOfAbbreviation(text, text.PreviousText(at.GetCharIndex()));
}

}  // namespace quorvex
