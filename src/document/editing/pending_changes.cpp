#include "document/editing/pending_changes.h"

#include "document/eng_doc.h"

namespace quorvex {

void SendParagraphAttributes(const CDocHandle& at) {
  SessionSink* const session = at.GetDocument().GetSendingSession();
  if (session && !at.GetParagraph().TestFlags(kAttributesPart)) session->SendParagraphHeader(at);
}

void SendChosenSpeaker(const CDocHandle& at) {
  if (SessionSink* const session = at.GetDocument().GetSendingSession()) {
    session->SendParagraphHeader(at);
  }
}

void SendPendingChanges(const CDocHandle& at) {
  SendParagraphAttributes(at);
  SessionSink* const session = at.GetDocument().GetSendingSession();
  if (session && !at.GetParagraph().TestFlags(kTextPart)) session->SendParagraphChange(at);
}

void RefreshOutputs(const CDocHandle& at) {
  const CEngDoc& document = at.GetDocument();
  if (!document.IsRealtimeAttached() || !document.IsCorrected(at.GetParagraph())) return;
  const CDocHandle* const writing = document.translation()->GetWritingPosition();
  if (!writing || writing->paragraph() != at.paragraph()) {
    document.translation()->ResendParagraph(at);
  }
}

void LeaveParagraph(const CDocHandle& at) {
  RefreshOutputs(at);
  SendPendingChanges(at);
}

}  // namespace quorvex
