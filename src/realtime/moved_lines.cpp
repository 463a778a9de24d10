#include "realtime/moved_lines.h"

#include <utility>

#include "document/eng_doc.h"
#include "realtime/outputs.h"

namespace quorvex {

namespace {

bool HasMoved(RealtimeOutputs& outputs, CEngDoc& document, CParagraph& paragraph) {
  const CDocHandle at(document, paragraph);
  for (int i = 0; i < outputs.size(); ++i) {
    COutReal& output = outputs[i];
    const bool takes_it = output.TakesRefreshes() && output.IsOpen() &&
                          !output.live_switch().missed().IsUnclear(paragraph.GetId());
    if (takes_it && output.ShowsElsewhere(at)) return true;
  }
  return false;
}

}  // namespace

CParagraph* MovedLines::FindNext(RealtimeOutputs& outputs, CEngDoc& document,
                                 const CParagraph* written) {
  CParagraph* at = document.GetParagraphById(std::exchange(next_, 0));
  for (;; at = nullptr) {
    // Further corrections begin no new search before this one has come to the end: who corrects all
    // day long would keep it from ever getting there.
    if (!at) {
      if (!std::exchange(is_due_, false)) return nullptr;
      at = &document.GetFirstParagraph();
    }
    while (at && at != written && !HasMoved(outputs, document, *at)) at = at->Next();
    if (at && at != written) {
      next_ = at->GetNextId();
      return at;
    }
    if (at && HasMoved(outputs, document, *at)) {
      is_due_ = true;
      return nullptr;
    }
  }
}

}  // namespace quorvex
