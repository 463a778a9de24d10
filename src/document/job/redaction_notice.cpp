#include "document/job/redaction_notice.h"

#include <algorithm>

#include "core/prompts.h"
#include "document/model/redaction.h"
#include "string_ids/document.h"

namespace quorvex {
void RedactionNotice::Add(const CEngDoc& document) {
  has_left_out_ = has_left_out_ || HidesAnything(document);
}

void RedactionNotice::Add(const CDocHandle& start, const CDocHandle& end) {
  if (!HidesRedacted(start.GetDocument())) return;
  for (const CParagraph* at = start.paragraph(); at && !has_left_out_; at = at->Next()) {
    const int from = at == start.paragraph() ? std::max(start.index(), 0) : 0;
    const bool is_last = at == end.paragraph();
    const int to = is_last ? end.index() : at->GetTextLength();
    has_left_out_ = !HiddenText(*at, from, to).IsEmpty();
    if (is_last) break;
  }
}

void RedactionNotice::Tell() const {
  if (has_left_out_) ShowAlert(str::kRedactedLeftOut);
}

}  // namespace quorvex
