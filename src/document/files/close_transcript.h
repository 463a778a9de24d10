#pragma once

#include "document/eng_doc.h"

namespace quorvex {

/// Ends the translation of a transcript, if there is one.
void DetachRealtime(CEngDoc& document);

/// Ends everything that still runs on a transcript, and saves it for the last time. False when it
/// has to stay open: global replacements aren't finished, the user wants the translation to go on,
/// or the transcript could not be saved anywhere. DocumentRegistry calls this for the last lease.
bool OnCloseDocument(CEngDoc& document);

}  // namespace quorvex
