#pragma once

#include "document/model/doc_handle.h"

namespace quorvex {

// What peers of a shared session don't have yet of the position's paragraph. Without a session
// nothing happens.

void SendParagraphAttributes(const CDocHandle& at);
/// Attributes and text.
void SendPendingChanges(const CDocHandle& at);

}  // namespace quorvex
