#include "document/pages/line_numbers.h"

#include "document/eng_doc.h"

namespace quorvex {

int GetLineNumber(const CEngDoc& document, int half_line) {
  return (document.header().layout.military ? half_line : half_line / 2) + 1;
}

int GetLineNumber(const CDocHandle& at) { return GetLineNumber(at.GetDocument(), at.GetLine()); }

int GetHalfLine(const CEngDoc& document, int line_number) {
  return (line_number - 1) * (document.header().layout.military ? 1 : 2);
}

}  // namespace quorvex
