#pragma once

#include <filesystem>
#include <string_view>

#include "layout/print/cover_page.h"
#include "layout/print/print_run.h"
#include "windows/layout/print/paper.h"

namespace quorvex {

// These print a transcript or make a PDF of it, without a window and without asking for options.
// They show their progress and can be cancelled. They return false when nothing was printed; the
// user has been told why.

/// Prints on the printer that the settings name, or else on that of "Print setup".
bool PrintTranscript(CEngDoc& document, PrintJob job);
/// Writes a PDF. If it is to be signed, the user is asked for the certificate's password. An
/// earlier file is replaced only when the new one is complete.
bool WritePdfFile(CEngDoc& document, PrintJob job, const PdfOptions& options,
                  const std::filesystem::path& path);
/// The path of a transcript's PDF: in the folder of jobs, named after the transcript with a suffix
/// such as "_MULTI".
std::filesystem::path GetPdfPath(const CEngDoc& document, std::string_view suffix = {});
/// Opens a PDF in the program that the system has for it. Without one, the user is told where the
/// file is.
void OpenPdfFile(const std::filesystem::path& path);

/// Draws a cover page in the user's font and measures. GetCoverText gives the usual text for it.
void DrawCoverPage(Paper& paper, std::u16string_view text, CoverKind kind);

}  // namespace quorvex
