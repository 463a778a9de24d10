#pragma once

#include "editor/edit_session.h"

namespace quorvex {

/// Opens the file that an "Attachment" command names, when the user agrees. A transcript may come
/// from anybody: only documents are opened, and the question shows where the file lies.
void OfferAttachment(EditSession& edit);
/// Asks the same question for any file that a transcript names. Nothing when the file isn't a
/// document or the user says no.
std::optional<std::filesystem::path> AskToOpenFile(const std::filesystem::path& transcript,
                                                   const std::string& name);

}  // namespace quorvex
