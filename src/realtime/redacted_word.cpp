#include "realtime/redacted_word.h"

#include <algorithm>
#include <ranges>

#include "core/text/chars.h"

namespace quorvex {

namespace {

/// Whether this is a code that stands between letters, as for capitals.
bool IsCode(char c) { return c >= 0 && c < ' '; }

/// Blanks a word where it was said. False when the rows don't end in what was said. A word that has
/// left the screen needs no more.
bool HideAtItsPlace(const std::vector<std::string*>& rows, const RedactedWord& word) {
  const std::string said = word.letters + word.behind;
  std::size_t left = said.size();
  std::vector<char*> found;
  for (std::string* row : std::views::reverse(rows)) {
    for (char& c : std::views::reverse(*row)) {
      if (left == 0) break;
      if (IsOfWord(c) && ToLowerChar(c) != said[--left]) return false;
      if (left < word.letters.size() && !IsCode(c)) found.push_back(&c);
    }
  }
  for (char* c : found) *c = ' ';
  return true;
}

/// The same for a mark by itself, such as a full stop.
void HideMark(const std::vector<std::string*>& rows, const RedactedWord& mark) {
  std::size_t left = mark.behind.size();
  for (std::string* row : std::views::reverse(rows)) {
    for (char& c : std::views::reverse(*row)) {
      if (IsOfWord(c)) {
        if (left == 0 || ToLowerChar(c) != mark.behind[--left]) return;
      } else if (left == 0 && c != ' ' && !IsCode(c)) {
        if (mark.readings.back().find(c) != std::string::npos) c = ' ';
        return;
      }
    }
  }
}

}  // namespace

bool IsOfWord(char c) { return IsLetter(c) || IsDigitChar(c); }

void HideWord(std::string& row, std::string_view word) {
  if (word.empty()) return;
  const std::string text = ToLowerCase(row), wanted = ToLowerCase(word);
  for (auto at = text.find(wanted); at != text.npos; at = text.find(wanted, at + 1)) {
    const std::size_t end = at + word.size();
    const bool is_part = (at > 0 && IsOfWord(text[at - 1]) && IsOfWord(text[at])) ||
                         (end < text.size() && IsOfWord(text[end - 1]) && IsOfWord(text[end]));
    if (!is_part) std::fill_n(row.begin() + static_cast<std::ptrdiff_t>(at), word.size(), ' ');
  }
}

void HideWord(const std::vector<std::string*>& rows, const RedactedWord& word) {
  if (word.readings.empty()) return;
  if (word.letters.empty()) return HideMark(rows, word);
  if (HideAtItsPlace(rows, word)) return;
  for (std::string* row : rows) {
    for (const std::string& reading : word.readings) HideWord(*row, reading);
  }
}

std::string GetLetters(std::string_view text) {
  std::string letters = ToLowerCase(text);
  std::erase_if(letters, [](char c) { return !IsOfWord(c); });
  return letters;
}

void TrimMarks(std::string& word) {
  const auto last = std::find_if(word.rbegin(), word.rend(), IsOfWord);
  if (last == word.rend()) return;
  word.erase(last.base(), word.end());
  word.erase(word.begin(), std::ranges::find_if(word, IsOfWord));
}

}  // namespace quorvex
