#pragma once

#include <deque>
#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>
#include <vector>

namespace quorvex {

/// Counts how often words, and phrases of three to five words, occur in texts.
class WordCounts {
 public:
  /// No phrase goes across a common word, except for the short ones that titles leave in small
  /// letters ("of", "the").
  explicit WordCounts(const std::vector<std::string>& common_words);

  void Read(std::string_view text);
  /// Removes words that are spelled exactly as one of these.
  void RemoveWords(const std::vector<std::string>& words);
  /// Removes the words and phrases that a dictionary entry with this text writes, in English also
  /// the word with its usual endings. Call it only after all texts have been read.
  void RemoveCovered(const std::string& text);

  bool IsEmpty() const { return words_.empty(); }
  /// Words with a capital first, then the most frequent; after two empty lines the phrases in the
  /// same order.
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
    bool is_minor = false;  ///< a word such as "the", with which no phrase begins or ends
  };
  std::deque<Recent> recent_;
  /// Counts by spelling. "word", "Word" and "WORD" are counted together under "word"; a mixed
  /// spelling such as "McNeil" has its own count.
  std::unordered_map<std::string, Counted> words_;
  std::unordered_map<std::string, int> phrases_;
  /// Whether the speller knows a word, which is in small letters here.
  std::unordered_map<std::string, bool> is_known_;
  /// All beginnings of all words, in small letters.
  std::unordered_set<std::string> beginnings_;
};

/// The content of a text file, which may be UTF-8.
std::u16string TextFileToWide(std::string_view content);
/// The content of a text file in the user's code page. Words with letters that the code page lacks
/// are left out.
std::string TextFileToNarrow(std::string_view content);

}  // namespace quorvex
