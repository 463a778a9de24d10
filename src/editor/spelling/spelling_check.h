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

  /// Begins a check. May ask what to do with a large job dictionary.
  void Begin();
  /// Stops the check and moves the cursor to the place that it has reached, without a block.
  void Halt();
  /// Goes on two words before the cursor.
  void Resume();

  /// Reads on until the next fault, which is shown, or for a short time. If the user wants to read
  /// along, it is one token.
  std::optional<Fault> CheckSpelling();
  bool IsDone() const { return scanner_->IsDone(); }

  /// Makes the word count as right for the rest of this check.
  void Accept(const std::u16string& word);
  /// To be called after a correction. The check continues at the cursor, so that the new text is
  /// checked too.
  void GoOnAtCursor();

  struct WordVerdict {
    std::u16string text;
    std::optional<Fault> fault;  ///< the fault, which is shown already
  };
  /// Checks the block or the token at the cursor. If the same word was called right just before, it
  /// is now treated as a fault, so that the user gets alternatives. An empty text means that there
  /// was nothing to check.
  WordVerdict CheckWord();

 private:
  void WatchWords();
  void CapitalizeSentence();
  void ReadAlong(const CDocHandle& from);

  EditSession& edit_;
  std::optional<FaultScanner> scanner_;
  std::u16string called_right_;
  bool shows_place_ = true;  ///< the cursor is at the place that the check has reached
};

}  // namespace quorvex
