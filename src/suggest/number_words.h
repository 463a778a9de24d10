#pragma once

#include "document/model/doc_handle.h"

namespace quorvex {

/// The places of a number in a paragraph: `start` is its first letter, `end` just behind its last.
struct NumberWords {
  CDocHandle start;
  CDocHandle end;

  bool empty() const { return !start.IsBefore(end); }
  std::u16string GetText() const;
};

/// Finds the number, in words or digits, that a position stands in or directly behind. When there
/// is none, both ends are the position itself.
NumberWords MarkNumberWords(const CDocHandle& at);

}  // namespace quorvex
