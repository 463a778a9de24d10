#include "document/editing/pending_changes.h"

#include "document/eng_doc.h"

namespace quorvex {

void SendParagraphAttributes(const CDocHandle& at) {
  SessionSink* const session = at.GetDocument().GetSendingSession();
  if (session && !at.GetParagraph().TestFlags(kAttributesPart)) session->SendParagraphHeader(at);
}

void SendPendingChanges(const CDocHandle& at) {
  SendParagraphAttributes(at);
  SessionSink* const session = at.GetDocument().GetSendingSession();
  if (session && !at.GetParagraph().TestFlags(kTextPart)) session->SendParagraphChange(at);
}

}  // namespace quorvex
