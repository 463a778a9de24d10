#pragma once

#include <span>

#include "document/model/doc_handle.h"
#include "document/sharing/letter_ids.h"

namespace quorvex {

/// The place of a letter with which a text begins. If somebody corrects that, it's that of the new
/// one, and it returns to the letter when he deletes that and brings it back: an ordinary position
/// then stands behind the text.
class LetterPlace : public CDocHandle {
 public:
  explicit LetterPlace(const CDocHandle& at);
  LetterPlace(const LetterPlace& other) : CDocHandle(other), letter_(other.letter_) {
    SetBeginsText(true);
  }
  LetterPlace& operator=(const LetterPlace&) = default;

  LetterId letter() const { return letter_; }

 private:
  LetterId letter_ = 0;  ///< 0 where nobody follows letters
};

/// Moves places of one transcript to letters that have come back.
void FindReturned(std::span<LetterPlace* const> places);

}  // namespace quorvex
