#include "document/job/redaction_notice.h"

#include "core/prompts.h"
#include "document/eng_doc.h"
#include "document/model/index_comments.h"
#include "document/model/redaction.h"
#include "string_ids/document.h"

namespace quorvex {

void RedactionNotice::Add(const CEngDoc& document) {
  if (HidesAnything(document)) NoteLeftOut(document);
}

void RedactionNotice::Add(const CDocHandle& start, const CDocHandle& end) {
  const CEngDoc& document = start.GetDocument();
  if (HidesRedacted(document) && HoldsRedacted(start, end)) NoteLeftOut(document);
}

void RedactionNotice::NoteLeftOut(const CEngDoc& document) {
  has_left_out_ = true;
  const CParagraph* at = &document.GetFirstParagraph();
  while (at && !IsComment(*at, kIndexStart)) at = at->Next();
  has_index_ = has_index_ || at != nullptr;
}

void RedactionNotice::Tell() const {
  if (has_left_out_) ShowAlert(has_index_ ? str::kRedactedLeftOutButIndex : str::kRedactedLeftOut);
}

}  // namespace quorvex
