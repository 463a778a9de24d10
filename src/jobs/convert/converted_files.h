#pragma once

#include <filesystem>
#include <functional>
#include <optional>
#include <string>

#include "interchange/other_systems/conversion.h"
#include "interchange/transcripts/imported_transcript.h"

namespace quorvex {

class CDixDoc;

// How what has been converted gets into its place. An earlier file stands until the new one is
// whole. What returns false has told the user why, unless it was his own wish.

std::string BaseNameOf(const std::filesystem::path& file);
/// The file beside it that has another extension, in whatever case.
std::filesystem::path WithExtension(const std::filesystem::path& file, std::string_view extension);
bool ReportConversion(const ConversionResult& result);

/// Whether no window, job or other program has the target open.
bool IsFreeToReplace(const std::filesystem::path& target);

/// Reads a file for the transcript that it gets; nothing when there is nothing to insert.
using TranscriptReader = std::function<std::optional<ImportedTranscript>(const CEngDoc&)>;
bool MakeTranscriptFile(const std::filesystem::path& target, const CUserSet& user,
                        const TranscriptReader& read);

/// Opens a transcript that exists, with or without a window, and closes it after the work, which
/// only reads it.
bool UseTranscript(const std::filesystem::path& file, const std::function<bool(CEngDoc&)>& work);
/// The same for work that changes it, which one that is being written doesn't take.
bool ChangeTranscript(const std::filesystem::path& file, const std::function<bool(CEngDoc&)>& work);

/// The same for a dictionary, which is made when there is none, and stays only if the work is done.
bool UseDictionary(const std::filesystem::path& file, const std::function<bool(CDixDoc&)>& work);

}  // namespace quorvex
