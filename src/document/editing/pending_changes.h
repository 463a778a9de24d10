#pragma once

#include "document/model/doc_handle.h"

namespace quorvex {

// What the peers of a shared session and the realtime outputs don't have yet of the position's
// paragraph. Where there are none, nothing happens.

/// To the peers.
void SendParagraphAttributes(const CDocHandle& at);
/// Attributes and text, to the peers.
void SendPendingChanges(const CDocHandle& at);
/// A corrected paragraph to the outputs anew. One that a translation is writing in stays due.
void RefreshOutputs(const CDocHandle& at);
/// The user is done with the paragraph: outputs and peers get what they lack.
void LeaveParagraph(const CDocHandle& at);

}  // namespace quorvex
