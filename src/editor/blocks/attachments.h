#pragma once

#include "editor/edit_session.h"

namespace quorvex {

/// Opens the file that an "Attachment" command names, when the user agrees. A transcript may come
/// from anybody: only documents are opened, and the question shows where the file lies.
void OfferAttachment(EditSession& edit);

}  // namespace quorvex
