#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "document/model/coded_text.h"
#include "document/sharing/letter_ids.h"

namespace quorvex {

/// A stretch of a text.
struct TextStretch {
  int start = 0;
  int end = 0;
};

/// The letters of a text with codes, in words and single other characters.
class WordsOfText {
 public:
  explicit WordsOfText(std::u16string_view with_codes, LetterIds ids = {});

  /// Whether two characters that follow each other belong to one word.
  static bool Continues(char16_t first, char16_t second);

  int count() const { return static_cast<int>(starts_.size()) - 1; }
  std::u16string_view operator[](int word) const { return Get(word, word + 1); }
  std::u16string_view Get(int from, int to) const {
    return std::u16string_view(letters).substr(starts_[from], starts_[to] - starts_[from]);
  }
  std::u16string_view Get(TextStretch of_letters) const {
    return std::u16string_view(letters).substr(of_letters.start, of_letters.end - of_letters.start);
  }
  /// Whether a word is the same one as in another text. Where letters have ids, like words may be
  /// others.
  bool IsSame(int word, const WordsOfText& other, int other_word) const {
    return (*this)[word] == other[other_word] && GetId(word) == other.GetId(other_word);
  }
  int GetFirstLetter(int word) const { return starts_[word]; }
  /// The word that has this letter.
  int FindWord(int letter) const;
  /// Where a word stands in the text, without the codes around it.
  TextStretch GetStretch(int word) const {
    return GetStretchOf({starts_[word], starts_[word + 1]});
  }
  /// The same for some letters.
  TextStretch GetStretchOf(TextStretch of_letters) const {
    return {places_[of_letters.start], places_[of_letters.end - 1] + 1};
  }

  /// Some letters without the blanks and marks around their words.
  TextStretch TrimToWords(TextStretch of_letters) const;

  int CountLetters() const { return static_cast<int>(letters.size()); }
  int CountLettersBefore(int index) const;
  /// Where the codes in front of a letter begin and end. Behind the last letter, those at the end.
  int GetCodesStart(int letter) const { return letter == 0 ? 0 : places_[letter - 1] + 1; }
  int GetCodesEnd(int letter) const {
    return letter == CountLetters() ? static_cast<int>(text.size()) : places_[letter];
  }

  const std::u16string text;
  std::u16string letters;

 private:
  LetterId GetId(int word) const { return ids_.empty() ? 0 : ids_[starts_[word]]; }

  LetterIds ids_;
  std::vector<int> places_;  ///< of the letters in the text
  std::vector<int> starts_;  ///< the first letter of each word, and the number of all letters
};

/// For each letter of a text with codes whether it's redacted.
std::vector<bool> ListRedacted(std::u16string_view with_codes);

bool HasWord(std::u16string_view letters);

/// The last of the letters that somebody has written on to the word that a letter was the end of.
/// `next` is the one that followed it before; -1 if that stands elsewhere.
int FindEndOfAddition(const CodedText& text, int letter, int next);

/// The words at the start and at the end that two texts have in common.
struct CommonEnds {
  CommonEnds(const WordsOfText& first, const WordsOfText& second);

  int start = 0;
  int end = 0;
};

/// For each word of `base` the same one in `own`, or -1 if that doesn't have it any more.
std::vector<int> MatchWords(const WordsOfText& base, const WordsOfText& own);

}  // namespace quorvex
