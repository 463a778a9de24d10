#pragma once

#include <filesystem>

#include "document/document_registry.h"

namespace quorvex {

/// Opens a transcript for reading only, without a window. If a crash has left its last words only
/// in the notes, the result is a copy that includes them, and the job's own files aren't changed.
/// It's also a copy if somebody else is writing the transcript, with all that he has until now.
/// Null on failure, of which the user has been told.
OpenDocuments<CEngDoc>::Lease OpenForReading(const std::filesystem::path& path);
/// Gives the lease back. False when the transcript has to stay open; then the lease stays too.
bool CloseAfterReading(OpenDocuments<CEngDoc>::Lease& transcript);

/// Writes what the transcript lacks of its notes: the last words before a crash, and what was read
/// from a machine. To be called before a transcript without a window is changed, so that text added
/// at the end stands behind them, and when its notes have grown.
void AddLastWords(CEngDoc& document);

}  // namespace quorvex
