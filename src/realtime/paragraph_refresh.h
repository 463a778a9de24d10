#pragma once

#include "document/model/doc_handle.h"

namespace quorvex {

class RealtimeOutputs;

/// Sends a corrected paragraph again to the viewers that take corrections, as one refresh, laid out
/// as the screen shows it. `sent_to` is how far the transcript has been sent, when text is held
/// back. False when there was nothing to do: the paragraph has not changed, has not gone out yet,
/// or has no times by which viewers could find it. One that is just going out stays due.
bool ResendParagraph(RealtimeOutputs& outputs, const CDocHandle& at, const CDocHandle* sent_to);
/// The same for a paragraph that need not have changed.
bool RetransmitParagraph(RealtimeOutputs& outputs, const CDocHandle& at, const CDocHandle* sent_to);

}  // namespace quorvex
