#pragma once

#include "document/model/doc_handle.h"

namespace quorvex {

// What the peers of a shared session and the realtime outputs don't have yet of the position's
// paragraph. Where there are none, nothing happens.

/// Sends the paragraph's attributes to the peers.
void SendParagraphAttributes(const CDocHandle& at);
/// Sends attributes and text to the peers.
void SendPendingChanges(const CDocHandle& at);
/// Sends a corrected paragraph to the outputs anew. One that a translation is writing in stays due.
void RefreshOutputs(const CDocHandle& at);
/// To be called when the user is done with the paragraph: outputs and peers get what they lack.
void LeaveParagraph(const CDocHandle& at);

}  // namespace quorvex
