#include "spelling/compound_words.h"

#include <algorithm>

#include "core/language/words.h"
#include "core/text/chars.h"
#include "spelling/speller.h"

namespace quorvex {
namespace {

template <typename Belongs>
std::vector<std::string> FindRuns(std::string_view text, Belongs belongs) {
  std::vector<std::string> runs;
  for (auto start = text.begin(); start != text.end();) {
    start = std::find_if(start, text.end(), belongs);
    const auto end = std::find_if_not(start, text.end(), belongs);
    if (end != start) runs.emplace_back(start, end);
    start = end;
  }
  return runs;
}

bool IsAccepted(const std::string& word) { return SpellCheckWord(word); }

}  // namespace

std::vector<std::string> SplitCompound(std::string_view word) {
  return FindRuns(word, [](char c) { return IsLetter(c) || IsDigitChar(c) || IsApostrophe(c); });
}

std::vector<std::string> SplitIntoWords(std::string_view text) {
  return FindRuns(text, [](char c) { return IsWordChar(c); });
}

bool IsSpelledRight(std::string_view word) {
  return SpellCheckWord(word) || std::ranges::all_of(SplitCompound(word), IsAccepted);
}

bool LearnWord(const std::string& list, std::string_view word) {
  word = WithoutPossessive(word);
  if (!word.empty() && IsApostrophe(word.front())) word.remove_prefix(1);
  if (GetSpeller().AddWord(list, word)) return true;
  const std::vector<std::string> pieces = SplitCompound(word);
  if (pieces.empty() || pieces.front() == word) return false;
  return std::ranges::all_of(pieces, [&](const std::string& piece) {
    return IsAccepted(piece) || LearnWord(list, piece);
  });
}

}  // namespace quorvex
