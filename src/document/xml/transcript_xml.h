#pragma once

#include <string>
#include <string_view>

#include "core/result.h"
#include "document/files/transcript_data.h"

namespace quorvex {

// The XML inside transcript files, change logs and messages to peers.

enum class XmlKind {
  kTranscript,       ///< everything
  kChanges,          ///< for a change log: some paragraphs, with their neighbours' ids
  kChangesOfHeader,  ///< as kChanges, with the whole header
  kHeaderForPeers,   ///< layout and lists, without information about this copy of the transcript
};

inline constexpr char kTooLargeToLoad[] = "Load error: the memory is full.";

/// The transcript as XML in UTF-8. Units that XML can't hold (half a surrogate pair, U+FFFF) become
/// U+FFFD.
std::string WriteTranscriptXml(const TranscriptData& data, XmlKind kind);

/// Reads a transcript from XML. Parts that the XML doesn't have stay as they are in `data`, and
/// paragraphs are added to those that are there. Document types and outside entities are refused.
/// `xml` is changed: bytes that XML forbids become blanks.
Result ReadTranscriptXml(std::string& xml, TranscriptData& data);
/// Reads only the attributes of the root element: `info` and the numbers of the layout.
Result ReadTranscriptXmlRoot(std::string& xml, TranscriptData& data);

}  // namespace quorvex
