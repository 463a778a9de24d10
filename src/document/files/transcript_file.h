#pragma once

#include <filesystem>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/result.h"
#include "document/files/transcript_data.h"

namespace quorvex {

// The beginning of a transcript file. Behind these 16 bytes stand the length of the XML in four
// bytes, the lowest first, and the compressed XML.

inline constexpr std::string_view kTranscriptSignature = "Quorvex V. 5.0.\x1A";
/// The beginning of transcripts from the program's first years, which can be read but not written.
inline constexpr std::string_view kOlderTranscriptSignature = "Quorvex text.\r\n\x1A";

/// Compresses XML. The result begins with the length in four bytes.
std::string CompressBlock(std::string_view xml);
/// Unpacks such a block. Fails when it is incomplete or larger than any transcript.
Result DecompressBlock(std::string_view block, std::string& xml);

/// Reads a transcript from the content of a file. Parts that the file doesn't have stay as they are
/// in `data`.
Result ReadTranscript(std::string_view file, TranscriptData& data);
/// Reads a transcript without its paragraphs, and only as much of the file as necessary.
Result ReadTranscriptHeader(const std::filesystem::path& path, TranscriptData& data);
/// Reads only the transcript's information (`info`).
Result ReadTranscriptInfo(const std::filesystem::path& path, TranscriptData& data);
/// When a transcript was created, by which its copies are known. Nothing for one that can't be
/// read.
std::optional<std::u16string> ReadCreation(const std::filesystem::path& path);

/// Everything about the document except its paragraphs, as XML for the peers of a shared session.
std::string GetHeaderXml(const CEngDoc& document);
/// Takes over such XML from a peer. The list of job dictionaries stays this computer's own.
void SetHeaderXml(CEngDoc& document, std::string_view xml);
/// Makes the changes by which a peer has come from the header `base` to `xml` in this document's
/// own, which is another by now. Returns what wasn't taken, in words for the peer's user; one empty
/// text if that was everything, since the XML can't be read.
std::vector<std::u16string> MergeHeaderXml(CEngDoc& document, std::string_view base,
                                           std::string_view xml);
/// Takes over the host's header `xml` and keeps what has changed here since that was `base`, but
/// the host doesn't know yet.
void RebaseHeaderXml(CEngDoc& document, std::string_view base, std::string_view xml);

/// What a transcript was written from, behind so many entries that the peers have, and where output
/// was switched; and taking that.
std::string GetEntriesXml(const CEngDoc& document, std::size_t from);
void AddEntriesXml(CEngDoc& document, std::string_view xml);

}  // namespace quorvex
