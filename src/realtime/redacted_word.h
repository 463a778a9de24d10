#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace quorvex {

/// A word that was redacted after an output had been given it, as its screen may show it.
struct RedactedWord {
  int number;  ///< by which the queue knows it
  bool was_taken_back;
  /// Letters and digits: its own, and all that a screen shows behind it.
  std::u16string letters;
  std::u16string behind;
  std::vector<std::u16string> readings;
  std::size_t waiting = 0;  ///< how many letters of `behind` haven't left yet
};

/// Blanks wherever the word stands in a row.
void HideWord(std::u16string& row, std::u16string_view word);
/// Blanks a word in the rows of a screen, the last of which was written last: at the very place
/// where it was said, or wherever it stands if the screen shows something else behind it.
void HideWord(const std::vector<std::u16string*>& rows, const RedactedWord& word);
/// The same in rows of the code page.
void HideWord(std::string& row, std::u16string_view word);
void HideWord(const std::vector<std::string*>& rows, const RedactedWord& word);

/// A letter or a digit, as opposed to blanks, marks and codes.
bool IsOfWord(char16_t c);
/// Letters and digits in lower case: what every screen shows, however it breaks lines and whatever
/// it does with blanks and marks.
std::u16string GetLetters(std::u16string_view text);
/// Leaves away blanks and marks around the word, unless it has nothing else.
void TrimMarks(std::u16string& word);

}  // namespace quorvex
