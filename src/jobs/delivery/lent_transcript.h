#pragma once

#include <filesystem>

#include "document/document_registry.h"
#include "jobs/delivery/export_notice.h"
#include "layout/exports/ascii_file.h"

namespace quorvex {

/// Opens a transcript without a window, and makes none where there is none. Nothing when that
/// fails; the user has been told. It goes back with GiveBackTranscript.
OpenDocuments<CEngDoc>::Lease BorrowTranscript(const std::filesystem::path& path);
void GiveBackTranscript(OpenDocuments<CEngDoc>::Lease& transcript);

/// The text file, and its web pages where the style wants them, without a question.
bool WriteTextFiles(CEngDoc& transcript, AsciiFileJob job);

/// Writes a transcript's text file in the user's first style, to the usual places.
bool ExportAsciiFile(const std::filesystem::path& transcript, ExportNotice& notice);

}  // namespace quorvex
