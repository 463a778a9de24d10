#pragma once

#include <string>

#include "document/eng_doc.h"

namespace quorvex {

/// How the user wants a typed mark to meet its neighbours: as the translator writes it.
struct MarkFormat {
  std::u16string mark;
  std::u16string closing_mark;  ///< the other half, of quotation marks
  std::u16string space_before;
  std::u16string space_after = u" ";
  bool capitalize_next = false;
};

MarkFormat GetMarkFormat(char16_t mark, const CEngDoc& document);

}  // namespace quorvex
