#pragma once

#include <vector>

#include "document/model/doc_handle.h"

namespace quorvex {

class RealtimeOutputs;

/// What viewers have got anew: the paragraph that was meant, and others that can only go with it.
using ResentParagraphs = std::vector<CParagraph*>;

// A refresh gives viewers that take corrections a paragraph anew, laid out as the screen shows it.
// `sent_to` is how far the transcript has been sent, when text is held back. These functions return
// nothing when there was nothing to do: the paragraph has not gone out yet, or has no times by
// which viewers could find it. A paragraph that is just going out stays due.

/// Whether viewers have had lines of the transcript, and nothing in it is for them any more.
bool IsAllGone(CEngDoc& document);

/// Sends a paragraph that was corrected. Viewers get what was written for them and nothing else.
/// Where nobody knows what that is, the paragraph is left alone.
ResentParagraphs ResendParagraph(RealtimeOutputs& outputs, const CDocHandle& at,
                                 const CDocHandle* sent_to);
/// The same for a paragraph that has not changed, but whose lines stand elsewhere now. If it is
/// just going out, viewers get the part that has gone out.
ResentParagraphs ResendLine(RealtimeOutputs& outputs, const CDocHandle& at,
                            const CDocHandle* sent_to);
/// Sends all of a paragraph, as the reporter has asked. From then on viewers have it as if it had
/// been written for them.
ResentParagraphs RetransmitParagraph(RealtimeOutputs& outputs, const CDocHandle& at,
                                     const CDocHandle* sent_to);

/// To be called when a viewer may lack some of what went out before this place, and nobody knows
/// how much: the paragraphs with the last characters there are due again.
void MarkLastParagraphsDue(const CDocHandle& at, int characters);
/// Characters of quick talk: what a viewer is sent again whose connection broke or is another.
inline constexpr int kFiveMinutes = 6000;

/// To be called now and then: what no viewer waits for any more needn't go out again after a crash.
void ForgetDeliveredCorrections(const RealtimeOutputs& outputs, CEngDoc& document);

/// Whether a viewer is still being sent what came before. Live text would have to wait behind a
/// refresh that is added now. Viewers in trouble don't count: they hold up nobody else.
bool IsViewerBusy(const RealtimeOutputs& outputs);

}  // namespace quorvex
