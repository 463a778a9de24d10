#pragma once

#include <filesystem>
#include <functional>
#include <optional>

#include "interchange/text/plain_text_reader.h"
#include "interchange/transcripts/imported_transcript.h"

namespace quorvex {

/// Lets the user change the options; false when cancelled.
using AskPlainTextOptions = std::function<bool(TextImportOptions&)>;

bool IsRtfFile(const std::filesystem::path& file);
bool IsVersion8Transcript(const std::filesystem::path& file);

/// Reads RTF/CRE, version 8 or plain text, by the file's ending, for a transcript that doesn't
/// change yet. Nothing when there is nothing to insert; the user knows why. He is told of `origin`
/// when the file is only a step on the way from that one.
std::optional<ImportedTranscript> ReadTranscriptFile(const std::filesystem::path& file,
                                                     const CEngDoc& document,
                                                     const AskPlainTextOptions& ask,
                                                     const std::filesystem::path& origin = {});

}  // namespace quorvex
