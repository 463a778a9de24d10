#pragma once

#include "document/eng_doc.h"

namespace quorvex {

/// Ends the translation of a transcript. Does nothing when there is none.
void DetachRealtime(CEngDoc& document);

/// Ends whatever still runs on a transcript and saves it a last time. False when it has to stay
/// open: global replacements were still being made, the user wants the translation to go on, or the
/// transcript could not be brought to any disk. DocumentRegistry calls it with the last lease.
bool OnCloseDocument(CEngDoc& document);

}  // namespace quorvex
