#include "editor/realtime_refresh.h"

#include "document/eng_doc.h"

namespace quorvex {

void RefreshOutputs(const CDocHandle& at) {
  const CEngDoc& document = at.GetDocument();
  if (!document.IsRealtimeAttached() || !document.translation()->IsSendingOutput()) return;
  const CDocHandle* const writing = document.translation()->GetWritingPosition();
  const bool is_being_written = writing && writing->paragraph() == at.paragraph();
  if (at.GetParagraph().IsModified() && !is_being_written) {
    document.translation()->ResendParagraph(at);
  }
}

}  // namespace quorvex
