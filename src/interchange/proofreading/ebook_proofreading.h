#pragma once

#include <filesystem>

#include "core/result.h"
#include "document/eng_doc.h"
#include "layout/exports/ascii_file.h"

namespace quorvex {

// A transcript is read on an e-book reader as plain text with numbered pages and lines. The reader
// keeps marks and notes in a file beside that text, by their places in it.

/// The text for the reader, in the folder EBOOK.
AsciiFileJob MakeEbookJob(const CEngDoc& document, CUserSet& user);

/// `changes` is the number of passages and comments that came of it. After a failure the transcript
/// is as it was.
Result ImportEbookProofreading(CEngDoc& document, const std::filesystem::path& annotations,
                               int& changes);

}  // namespace quorvex
