#include "translation/grammar/italian_endings.h"

#include <algorithm>

#include "core/language/word_class.h"
#include "core/language/words.h"
#include "core/text/chars.h"
#include "translation/grammar/agreement.h"

namespace quorvex::italian {

namespace {

/// Grammar data sets it for words that have their gender's ending already.
constexpr int kFeminineBit = 32;
constexpr int kSpecialNouns[] = {161, 173, 180, 181, 182, 183, 184, 185, 188, 189, 190,
                                 192, 194, 200, 202, 204, 206, 208, 210, 212, 213};
constexpr std::string_view kPluralVerbEndings[] = {"rono", "anno", "amo", "ete",
                                                   "ero",  "ano",  "ndo"};

struct Rule {
  Register register_mark;
  char last_letter;
  const char* ending;
};
/// Of two for one letter, the first that gives a word holds.
constexpr Rule kRules[] = {
    {kFeminineSingular, 'o', "^a"}, {kFemininePlural, 'o', "^e"},  {kFemininePlural, 'a', "^e"},
    {kFemininePlural, 'e', "^i"},   {kMasculinePlural, 'o', "^i"}, {kMasculinePlural, 'e', "^i"},
    {kPlural, 'o', "^i"},           {kPlural, 'o', "^e"},          {kPlural, 'a', "^e"},
    {kPlural, 'e', "^i"},
};

bool Declines(CTranEntry& unit) {
  if (IsUpperLetter(unit.text.front())) return false;
  const int word_class = unit.GetWordClass();
  if (word_class >= kStatementEdge) return std::ranges::count(kSpecialNouns, word_class) != 0;
  return word_class & (kNoun | kAdjective) && !(word_class & kFeminineBit);
}

void Decline(std::string& text, int register_mark) {
  const std::size_t start = text.rfind(' ') + 1;
  for (const Rule& rule : kRules) {
    if (rule.register_mark != register_mark || rule.last_letter != text.back()) continue;
    const std::string word = WithEnding(text.substr(start), rule.ending);
    if (!SpellCheckWord(word)) continue;
    text.replace(start, std::string::npos, word);
    return;
  }
}

}  // namespace

void AgreeWord(CTranEntry& unit, int& register_mark) {
  if (register_mark != kAsWritten && Declines(unit)) Decline(unit.text, register_mark);
  const auto ends_in = [&unit](std::string_view ending) { return unit.text.ends_with(ending); };
  if (std::ranges::any_of(kPluralVerbEndings, ends_in)) register_mark = kPlural;
}

}  // namespace quorvex::italian
