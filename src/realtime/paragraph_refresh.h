#pragma once

#include "document/model/doc_handle.h"

namespace quorvex {

class RealtimeOutputs;

// A refresh gives viewers that take corrections a paragraph anew, laid out as the screen shows it.
// `sent_to` is how far the transcript has been sent, when text is held back. All three are false
// when there was nothing to do: the paragraph has not gone out yet, or has no times by which
// viewers could find it. One that is just going out stays due.

/// Sends a paragraph that was corrected. Viewers get what was written for them and nothing else; a
/// paragraph of which nobody knows that is left alone.
bool ResendParagraph(RealtimeOutputs& outputs, const CDocHandle& at, const CDocHandle* sent_to);
/// The same for one that has not changed, but stands elsewhere. Of one that is just going out they
/// get what has.
bool ResendLine(RealtimeOutputs& outputs, const CDocHandle& at, const CDocHandle* sent_to);
/// Sends all of a paragraph, as the reporter has asked.
bool RetransmitParagraph(RealtimeOutputs& outputs, const CDocHandle& at, const CDocHandle* sent_to);

}  // namespace quorvex
