#pragma once

#include <filesystem>

#include "document/eng_doc.h"

namespace quorvex {

/// Brings a transcript file into a new document, with whatever a crash has left in its change log.
/// Where there is no file, a new transcript begins. False when nothing could be opened, which the
/// user has been told then; the file is as it was. A transcript that another program has open is
/// opened read-only.
bool OnOpenDocument(CEngDoc& document, const std::filesystem::path& path);

/// Fills in what a new transcript begins with: author, date and first paragraph.
void BeginTranscript(CEngDoc& document);

}  // namespace quorvex
