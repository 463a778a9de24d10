#pragma once

#include <deque>
#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>
#include <vector>

namespace quorvex {

/// How often words, and phrases of three to five words, occur in texts.
class WordCounts {
 public:
  /// Common words end a phrase, unless they are of those that titles leave in small letters.
  explicit WordCounts(const std::vector<std::string>& common_words);

  void Read(std::string_view text);
  /// Removes words that are spelled exactly so.
  void RemoveWords(const std::vector<std::string>& words);
  /// Removes what an entry with this text writes, in English also with the usual endings. Only
  /// after all texts have been read.
  void RemoveCovered(const std::string& text);

  bool IsEmpty() const { return words_.empty(); }
  /// Those with a capital first, then the most frequent; after two empty lines the phrases.
  std::string MakeList() const;

 private:
  struct Counted {
    std::string spelling;
    int count = 0;
  };

  void TakeWord(std::string word, char boundary);
  void CountPhrases();
  void CountWord(std::string word, const std::string& lower);
  void RemoveInAnyCase(const std::string& word);
  bool MayBeStem(const std::string& text);

  std::unordered_set<std::string> common_;
  struct Recent {
    std::string word;
    bool is_minor = false;  ///< "the": no phrase begins or ends with it
  };
  std::deque<Recent> recent_;
  /// "word", "Word" and "WORD" are one, under "word"; "McNeil" stands for itself.
  std::unordered_map<std::string, Counted> words_;
  std::unordered_map<std::string, int> phrases_;
  std::unordered_map<std::string, bool> is_known_;  ///< to the speller, in small letters
  std::unordered_set<std::string> beginnings_;      ///< of all words, in small letters
};

/// The content of a text file, which may be UTF-8.
std::u16string TextFileToWide(std::string_view content);
/// The same in the user's code page, without the words that it lacks a letter for.
std::string TextFileToNarrow(std::string_view content);

}  // namespace quorvex
