#include "realtime/redacted_word.h"

#include <algorithm>
#include <ranges>

#include "core/text/chars.h"
#include "core/text/code_page.h"

namespace quorvex {

namespace {

/// Whether this is a code that stands between letters, as for capitals.
bool IsCode(char16_t c) { return c < u' '; }

/// Blanks a word where it was said. False when the rows don't end in what was said. A word that has
/// left the screen needs no more.
bool HideAtItsPlace(const std::vector<std::u16string*>& rows, const RedactedWord& word) {
  const std::u16string said = word.letters + word.behind;
  std::size_t left = said.size();
  std::vector<char16_t*> found;
  for (std::u16string* row : std::views::reverse(rows)) {
    for (char16_t& c : std::views::reverse(*row)) {
      if (left == 0) break;
      if (IsOfWord(c) && ToLowerChar(c) != said[--left]) return false;
      if (left < word.letters.size() && !IsCode(c)) found.push_back(&c);
    }
  }
  for (char16_t* c : found) *c = u' ';
  return true;
}

/// The same for a mark by itself, such as a full stop.
void HideMark(const std::vector<std::u16string*>& rows, const RedactedWord& mark) {
  std::size_t left = mark.behind.size();
  for (std::u16string* row : std::views::reverse(rows)) {
    for (char16_t& c : std::views::reverse(*row)) {
      if (IsOfWord(c)) {
        if (left == 0 || ToLowerChar(c) != mark.behind[--left]) return;
      } else if (left == 0 && c != u' ' && !IsCode(c)) {
        if (mark.readings.back().find(c) != std::u16string::npos) c = u' ';
        return;
      }
    }
  }
}

}  // namespace

bool IsOfWord(char16_t c) { return IsLetter(c) || IsDigitChar(c); }

void HideWord(std::u16string& row, std::u16string_view word) {
  if (word.empty()) return;
  const std::u16string text = ToLowerW(row), wanted = ToLowerW(word);
  for (auto at = text.find(wanted); at != text.npos; at = text.find(wanted, at + 1)) {
    const std::size_t end = at + word.size();
    const bool is_part = (at > 0 && IsOfWord(text[at - 1]) && IsOfWord(text[at])) ||
                         (end < text.size() && IsOfWord(text[end - 1]) && IsOfWord(text[end]));
    if (!is_part) std::fill_n(row.begin() + static_cast<std::ptrdiff_t>(at), word.size(), u' ');
  }
}

void HideWord(const std::vector<std::u16string*>& rows, const RedactedWord& word) {
  if (word.readings.empty()) return;
  if (word.letters.empty()) return HideMark(rows, word);
  if (HideAtItsPlace(rows, word)) return;
  for (std::u16string* row : rows) {
    for (const std::u16string& reading : word.readings) HideWord(*row, reading);
  }
}

void HideWord(std::string& row, std::u16string_view word) {
  std::u16string wide = StdStringToWString(row);
  HideWord(wide, word);
  row = WStringToStdString(wide);
}

void HideWord(const std::vector<std::string*>& rows, const RedactedWord& word) {
  std::vector<std::u16string> texts;
  for (const std::string* row : rows) texts.push_back(StdStringToWString(*row));
  std::vector<std::u16string*> wide;
  for (std::u16string& text : texts) wide.push_back(&text);
  HideWord(wide, word);
  for (std::size_t i = 0; i < rows.size(); ++i) *rows[i] = WStringToStdString(texts[i]);
}

std::u16string GetLetters(std::u16string_view text) {
  std::u16string letters = ToLowerW(text);
  std::erase_if(letters, [](char16_t c) { return !IsOfWord(c); });
  return letters;
}

void TrimMarks(std::u16string& word) {
  const auto last = std::find_if(word.rbegin(), word.rend(), IsOfWord);
  if (last == word.rend()) return;
  word.erase(last.base(), word.end());
  word.erase(word.begin(), std::ranges::find_if(word, IsOfWord));
}

}  // namespace quorvex
