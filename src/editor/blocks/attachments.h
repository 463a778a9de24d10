#pragma once

#include "editor/edit_session.h"

namespace quorvex {

/// Opens the file that an "Attachment" command names, when the user agrees. A transcript may come
/// from anybody: only documents are opened, and the question shows where the file lies.
void OfferAttachment(EditSession& edit);
/// Asks the same question for a file that a transcript in this folder names. Nothing when the file
/// isn't a document or the user says no.
std::optional<std::filesystem::path> AskToOpenFile(const std::string& name,
                                                   const std::filesystem::path& folder,
                                                   CUserSet& user);
/// The path of a file that a transcript names. "{JOB}exhibits\a.pdf" is in one of the user's
/// folders, "a.pdf" in the given one.
std::filesystem::path FindNamedFile(const std::string& name, const std::filesystem::path& folder,
                                    CUserSet& user);

}  // namespace quorvex
