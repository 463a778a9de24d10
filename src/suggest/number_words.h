#pragma once

#include "document/model/doc_handle.h"

namespace quorvex {

/// From the first letter of a number to just behind its last.
struct NumberWords {
  CDocHandle start;
  CDocHandle end;

  bool empty() const { return !start.IsBefore(end); }
  std::u16string GetText() const;
};

/// The number, in words or digits, that a position stands in or directly behind. Both ends are the
/// position itself when there is none.
NumberWords MarkNumberWords(const CDocHandle& at);

}  // namespace quorvex
