#include "spelling/field_words.h"

#include <algorithm>

#include "core/language/affixes.h"
#include "core/language/words.h"
#include "core/text/chars.h"
#include "core/text/code_page.h"
#include "spelling/compound_words.h"

namespace quorvex {
namespace {

/// Each string has a letter first and then its forms with accents.
constexpr std::u16string_view kAccents[] = {
    u"AÀÁÂÃÄÅÆ", u"CÇ", u"EÈÉÊË", u"IÌÍÎÏ", u"NÑ", u"OÒÓÔÕÖØ", u"UÙÚÛÜ", u"YÝ",
    u"aàáâãäåæ", u"cç", u"eèéêë", u"iìíîï", u"nñ", u"oòóôõöø", u"uùúûü", u"yýÿ"};

/// Limits how many letters of a long word get accents: each further one multiplies the spellings to
/// try.
constexpr int kMostCarries = 5;

std::u16string_view FormsOf(char16_t letter) {
  for (const std::u16string_view forms : kAccents) {
    if (forms.find(letter) != forms.npos) return forms;
  }
  return {};
}

bool IsKnown(std::u16string_view word) { return SpellCheckWord(WStringToStdString(word)); }

bool TrySingleAccents(std::u16string& word) {
  for (char16_t& letter : word) {
    const std::u16string_view forms = FormsOf(letter);
    if (!forms.starts_with(letter)) continue;
    for (const char16_t form : forms.substr(1)) {
      letter = form;
      if (IsKnown(word)) return true;
    }
    letter = forms.front();
  }
  return false;
}

/// Steps to the next spelling. The letters count up like the digits of a number, the first letter
/// fastest. False when all spellings have been tried.
bool StepAccents(std::u16string& word) {
  int carries = 0;
  for (char16_t& letter : word) {
    const std::u16string_view forms = FormsOf(letter);
    if (forms.empty()) continue;
    if (letter != forms.back()) {
      letter = forms[forms.find(letter) + 1];
      return true;
    }
    letter = forms.front();
    if (++carries > kMostCarries) break;
  }
  return false;
}

}  // namespace

std::vector<WordRange> FindMisspelledWords(std::u16string_view text) {
  std::vector<WordRange> wrong;
  for (std::size_t start = 0, end = 0; start < text.size(); start = ++end) {
    while (end < text.size() && IsWordChar(text[end])) ++end;
    if (IsSpelledRight(WStringToStdString(text.substr(start, end - start)))) continue;
    wrong.push_back({static_cast<int>(start), static_cast<int>(end - start)});
  }
  return wrong;
}

WordRange FindWordAt(std::u16string_view text, int place) {
  const int size = static_cast<int>(text.size());
  int start = std::clamp(place, 0, size);
  int end = start;
  while (start > 0 && IsWordCharNotHyphen(text[start - 1])) --start;
  while (end < size && IsWordCharNotHyphen(text[end])) ++end;
  return {start, end - start};
}

std::u16string Internationalize(std::u16string word) {
  if (word.find(u' ') != word.npos || TrySingleAccents(word)) return word;
  while (StepAccents(word) && !IsKnown(word)) {
  }
  return word;
}

std::u16string AddAffix(std::u16string text, std::string affix) {
  const bool is_suffix = affix.starts_with('^');
  const auto is_letter = [](char16_t c) { return IsWordChar(c); };
  // Only the word next to the affix decides how the two are spelled together.
  const std::u16string word =
      is_suffix ? std::u16string(std::find_if_not(text.rbegin(), text.rend(), is_letter).base(),
                                 text.end())
                : std::u16string(text.begin(), std::ranges::find_if_not(text, is_letter));
  const std::size_t lost =
      std::min<std::size_t>(AttachSuffix(WStringToStdString(word), affix), text.size());
  std::erase(affix, '^');
  return is_suffix ? text.substr(0, text.size() - lost) + StdStringToWString(affix)
                   : StdStringToWString(affix) + text.substr(lost);
}

}  // namespace quorvex
