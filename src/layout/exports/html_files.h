#pragma once

#include <filesystem>
#include <vector>

#include "layout/exports/text_export.h"

namespace quorvex {

/// Makes three files beside the plain text of a transcript's pages, which a browser shows side by
/// side: NAME_B.htm with the text, NAME_I.htm with an index of its words, and NAME.htm with frames
/// for both. Each page of the text ends with a form feed. Returns the files that were written; of a
/// failure the user has been told.
std::vector<std::filesystem::path> WriteHtmlFiles(const std::filesystem::path& text_file,
                                                  const TextExportResult& exported,
                                                  const CEngDoc& document);

}  // namespace quorvex
