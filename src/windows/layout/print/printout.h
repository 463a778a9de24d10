#pragma once

#include <filesystem>
#include <string_view>

#include "layout/print/cover_page.h"
#include "layout/print/print_run.h"
#include "windows/layout/print/paper.h"

namespace quorvex {

// A transcript on paper or in a PDF, without a window or a question about how. Both show their
// progress and can be cancelled. False when nothing came of it; why has been said by then.

/// On the printer that the settings name, else on the one that is set up.
bool PrintTranscript(CEngDoc& document, PrintJob job);
/// Asks for the certificate's password when the file is to be signed. An earlier file stays until
/// the new one is whole.
bool WritePdfFile(CEngDoc& document, PrintJob job, const PdfOptions& options,
                  const std::filesystem::path& path);
/// The transcript's name with a suffix such as "_MULTI", in the folder of jobs.
std::filesystem::path GetPdfPath(const CEngDoc& document, std::string_view suffix = {});
/// In the program that the system has for such files; without one, the user is told where it is.
void OpenPdfFile(const std::filesystem::path& path);

/// A new page, in the user's font and measures. GetCoverText gives the usual text.
void DrawCoverPage(Paper& paper, std::u16string_view text, CoverKind kind);

}  // namespace quorvex
