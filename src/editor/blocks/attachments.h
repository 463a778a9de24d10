#pragma once

#include "editor/edit_session.h"

namespace quorvex {

/// Opens the file that an "Attachment" command names, when the user agrees. A transcript may come
/// from anybody: only documents are opened, and the question shows where the file lies.
void OfferAttachment(EditSession& edit);
/// The same question for a file that a transcript in this folder names. Nothing when it is no
/// document, or the user doesn't want it.
std::optional<std::filesystem::path> AskToOpenFile(const std::string& name,
                                                   const std::filesystem::path& folder,
                                                   CUserSet& user);
/// "{JOB}exhibits\a.pdf" lies in a folder of the user's, "a.pdf" in the given one.
std::filesystem::path FindNamedFile(const std::string& name, const std::filesystem::path& folder,
                                    CUserSet& user);

}  // namespace quorvex
