#pragma once

#include <string>

#include "document/eng_doc.h"

namespace quorvex {

/// How a typed mark and its blanks are written. The user's rules for the translator apply.
struct MarkFormat {
  std::u16string mark;
  std::u16string closing_mark;  ///< for quotation marks: the closing one
  std::u16string space_before;
  std::u16string space_after = u" ";
  bool capitalize_next = false;
};

MarkFormat GetMarkFormat(char16_t mark, const CEngDoc& document);

}  // namespace quorvex
