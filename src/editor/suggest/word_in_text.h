#pragma once

#include <optional>
#include <string>

#include "document/model/doc_handle.h"

namespace quorvex {

/// A word in a paragraph. No longer valid after an edit.
struct WordInText {
  CDocHandle start;
  std::u16string text;

  /// The word in which the position is.
  static std::optional<WordInText> At(CDocHandle at);

  /// The next and the previous word in the same paragraph.
  std::optional<WordInText> Next() const;
  std::optional<WordInText> Previous() const;
  /// The text between this word and a later one.
  std::u16string GapTo(const WordInText& later) const;
};

}  // namespace quorvex
