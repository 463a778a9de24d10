#pragma once

#include <optional>
#include <string>

#include "editor/spelling/fault_scanner.h"

namespace quorvex {

/// The check of a transcript from the cursor on, in short steps between which live text and the
/// user have their turn. `edit.Get<SpellingCheck>()`.
class SpellingCheck {
 public:
  explicit SpellingCheck(EditSession& edit) : edit_(edit) {}

  /// May ask about a large job dictionary.
  void Begin();
  /// Leaves the cursor where the check has come to, without a block.
  void Halt();
  /// Goes on two words before the cursor.
  void Resume();

  /// Reads up to the next fault, which is shown, or for a moment; when reading along, one token.
  std::optional<Fault> CheckSpelling();
  bool IsDone() const { return scanner_->IsDone(); }

  /// The word isn't reported again in this check.
  void Accept(const std::u16string& word);
  /// After a correction: what it has brought is checked next.
  void GoOnAtCursor();

  struct WordVerdict {
    std::u16string text;
    std::optional<Fault> fault;  ///< is shown
  };
  /// Judges the block or the token at the cursor. A word that was just called right is a fault the
  /// second time, so that the user gets its alternatives. No text: there was nothing to judge.
  WordVerdict CheckWord();

 private:
  void WatchWords();
  void CapitalizeSentence();
  void ReadAlong(const CDocHandle& from);

  EditSession& edit_;
  std::optional<FaultScanner> scanner_;
  std::u16string called_right_;
  bool shows_place_ = true;  ///< the cursor is where the check is
};

}  // namespace quorvex
