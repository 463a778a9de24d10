#pragma once

#include <optional>
#include <string>

#include "document/model/doc_handle.h"

namespace quorvex {

/// A word in a paragraph. An edit outdates it.
struct WordInText {
  CDocHandle start;
  std::u16string text;

  /// The word that the position stands in.
  static std::optional<WordInText> At(CDocHandle at);

  /// Its neighbours in the paragraph.
  std::optional<WordInText> Next() const;
  std::optional<WordInText> Previous() const;
  /// What stands between it and a later word.
  std::u16string GapTo(const WordInText& later) const;
};

}  // namespace quorvex
