#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "core/prompts.h"

namespace quorvex {

class DixList;

/// What the user wants done about a misspelled word of an entry.
struct SpellingVerdict {
  enum Action { kGoOn, kReplace, kDeleteEntry, kStop };
  Action action = kStop;
  std::string word;
};

/// Checks the spelling of entries' texts. Commands in braces are left out.
class EntrySpelling {
 public:
  /// Asks the user about a word, while its entry is the current one of the list.
  using Ask = std::function<SpellingVerdict(const std::string& word)>;
  using IsCorrect = std::function<bool(std::string_view word)>;

  EntrySpelling(DixList& list, IsCorrect is_correct, Ask ask);

  enum class Outcome { kCorrect, kHadErrors, kStopped };
  Outcome CheckCurrentEntry();
  /// Checks from the current row to the last. Then the first row becomes the current one, unless
  /// the user has stopped the check.
  void CheckToEnd();

 private:
  Outcome SpellCheckEntry(std::uint32_t id);

  DixList& list_;
  IsCorrect is_correct_;
  Ask ask_;
  std::unique_ptr<Progress> progress_;
};

}  // namespace quorvex
