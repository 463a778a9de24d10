#pragma once

#include <filesystem>

#include "document/document_registry.h"

namespace quorvex {

/// Opens a transcript for somebody who only reads it, without a window. After a crash its last
/// words stand nowhere but in the notes: they are in the copy that he gets then, and the job's own
/// files stay as they are. Nothing when that fails, which the user has been told.
OpenDocuments<CEngDoc>::Lease OpenForReading(const std::filesystem::path& path);
/// False when it has to stay open, and the lease with it.
bool CloseAfterReading(OpenDocuments<CEngDoc>::Lease& transcript);

/// For whoever changes a transcript without a window: what he adds at its end stands behind the
/// last words before a crash.
void AddLastWords(CEngDoc& document);

}  // namespace quorvex
