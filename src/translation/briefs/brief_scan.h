#pragma once

#include <string>
#include <unordered_set>
#include <vector>

#include "document/model/doc_handle.h"

namespace quorvex {

class CUserSet;

/// Words that the reporter has just written, and how many strokes they took.
struct WrittenPhrase {
  std::string text;
  int strokes = 0;
  bool is_only_looked_up = false;  ///< it gets no new brief

  bool operator==(const WrittenPhrase&) const = default;
};

/// Reads the word that ends before the position, which moves to its start. `separator` gets what
/// stood between the two. Returns nothing at a paragraph's start and for what is no word.
std::string ReadWordBefore(CDocHandle& at, std::string& separator);

/// Reads the live text for phrases that may deserve a brief.
class BriefScan {
 public:
  explicit BriefScan(const CUserSet& user);

  /// Returns the last word that can't change any more, and ever longer phrases that end in it. Each
  /// word is returned once.
  std::vector<WrittenPhrase> CheckAutoBrief(const CDocHandle& end);

  /// Whether every word of the phrase may take part in a brief.
  bool IsBriefable(std::string_view phrase) const;

  /// So many words a phrase with a new brief may have: the user's setting within sound limits.
  int GetMostWords() const;

 private:
  bool IsBriefableWord(std::string word) const;
  bool EndsPhrases(std::string_view word) const;
  bool IsNew(const CDocHandle& word_end);

  const CUserSet& user_;
  std::unordered_set<std::string> ineligible_;  ///< words that get no brief, in capitals
  int scanned_paragraph_ = 0;
  int scanned_index_ = 0;
};

}  // namespace quorvex
