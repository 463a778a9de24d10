#pragma once

#include <filesystem>
#include <string>
#include <string_view>

#include "core/result.h"
#include "document/files/transcript_data.h"

namespace quorvex {

// A transcript file: a signature of 16 bytes, the length of the XML as four bytes, the lowest
// first, and the XML, compressed.

inline constexpr std::string_view kTranscriptSignature = "Quorvex V. 5.0.\x1A";
/// Transcripts of the system's first years, which are read but never written.
inline constexpr std::string_view kOlderTranscriptSignature = "Quorvex text.\r\n\x1A";

/// Length and compressed XML.
std::string CompressBlock(std::string_view xml);
/// Refuses blocks that are cut off or claim sizes that no transcript has.
Result DecompressBlock(std::string_view block, std::string& xml);

/// Reads a file's content into `data`. What the file doesn't hold stays as it is.
Result ReadTranscript(std::string_view file, TranscriptData& data);
/// The same without its paragraphs, and only as much of the file as that takes.
Result ReadTranscriptHeader(const std::filesystem::path& path, TranscriptData& data);
/// Only the header information.
Result ReadTranscriptInfo(const std::filesystem::path& path, TranscriptData& data);

/// What a shared session tells its peers about the document besides its paragraphs.
std::string GetHeaderXml(const CEngDoc& document);
/// Takes over what a peer tells. The job dictionaries stay this computer's own.
void SetHeaderXml(CEngDoc& document, std::string_view xml);

}  // namespace quorvex
