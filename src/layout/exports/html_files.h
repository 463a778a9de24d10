#pragma once

#include <filesystem>
#include <vector>

#include "document/eng_doc.h"

namespace quorvex {

/// Makes three files beside the plain text of a transcript's pages, which a browser shows side by
/// side: NAME_B.htm with the text, NAME_I.htm with an index of its words, and NAME.htm with frames
/// for both. The pages are those of the text, each of which ends with a form feed. Answers the
/// files that were written; of a failure the user has been told.
std::vector<std::filesystem::path> WriteHtmlFiles(const std::filesystem::path& text_file,
                                                  const std::vector<PagePosition>& pages,
                                                  const CEngDoc& document);

}  // namespace quorvex
