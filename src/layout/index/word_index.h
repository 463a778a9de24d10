#pragma once

#include <deque>
#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <unordered_map>
#include <unordered_set>
#include <vector>

#include "layout/page.h"
#include "settings/rules/rule_lists.h"

namespace quorvex {

/// Where a word stands, as it is cited.
struct WordReference {
  int volume = 1;
  int page = 0;
  int line = 0;      ///< the number printed in front of the line
  int abs_page = 0;  ///< tells pages with the same number apart; no part of a citation

  bool operator==(const WordReference& other) const {
    return volume == other.volume && page == other.page && line == other.line;
  }
};

struct IndexEntry {
  std::u16string word;  ///< of a speaker: a blank and the label
  std::vector<WordReference> references;

  bool operator==(const IndexEntry&) const = default;
};

/// The words of a printout with the pages and lines where they stand.
class CWordIndex {
 public:
  /// Empties the index. The words to leave out stay.
  void Reset();
  /// Words of this transcript that are never indexed, between commas.
  void SetExcludedWords(std::u16string_view words);
  /// The user's list of words too common to index, in small letters.
  void SetCommonWords(const StringList& words);

  /// Adds one printed character; a blank ends the word. `line` counts half lines unless half_lines
  /// is off.
  void AddLineWords(char16_t character, int volume, int page, int line);
  /// Adds a whole entry: a word, or a blank and a speaker's label.
  void AddWord(std::u16string_view text, int volume, int page, int line);

  bool IsEmpty() const;
  /// Takes out the first entry in the order of the index: speakers, then words by letter.
  std::optional<IndexEntry> NextEntry();
  /// Puts back what didn't fit on a page. It is the next one again.
  void PutBack(IndexEntry entry);
  /// Whether a word is too common to say where it stands: it has more than one reference in so many
  /// pages. 0 sets no limit. However short the transcript, what is said once can be found.
  bool IsTooCommon(const IndexEntry& entry, int pages_for_one) const;

  std::map<int, std::u16string> page_names;  ///< by abs_page
  int page_count = 0;                        ///< pages that the words came from
  int abs_page = 0;                          ///< of the words that come now
  bool half_lines = true;
  bool several_volumes = false;

 private:
  static constexpr std::size_t kLeftOut = ~std::size_t{0};

  WordReference MakeReference(int volume, int page, int line) const;
  void Add(std::u16string_view word, const WordReference& reference);
  void EndWord();
  bool IsLeftOut(std::u16string_view word) const;
  /// What was collected goes behind what is still to be taken out.
  void Sort();

  std::u16string word_;
  WordReference reference_;  ///< of the word being collected
  int volume_ = -1;

  std::vector<IndexEntry> entries_;
  std::unordered_map<std::u16string, std::size_t> places_;     ///< by the word in capitals
  std::unordered_map<std::u16string, std::size_t> spellings_;  ///< of entries, or kLeftOut
  std::deque<IndexEntry> sorted_;

  std::unordered_set<std::u16string> excluded_;
  std::unordered_set<std::string> common_;
};

/// The words and speakers of a page. Redacted text is left out.
void AddPage(CWordIndex& index, const Page& page);

}  // namespace quorvex
