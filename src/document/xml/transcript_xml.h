#pragma once

#include <string>
#include <string_view>

#include "core/result.h"
#include "document/files/transcript_data.h"

namespace quorvex {

// The XML inside transcript files, change logs and messages to peers.

enum class XmlKind {
  kTranscript,       ///< everything
  kChanges,          ///< of a change log: some paragraphs with their neighbours
  kChangesOfHeader,  ///< the same with the whole header
  kHeaderForPeers,   ///< layout and lists, but nothing about this copy of the transcript
};

inline constexpr char kTooLargeToLoad[] = "Load error: the memory is full.";

/// In UTF-8. Units that XML can't hold (half a surrogate pair, U+FFFF) become U+FFFD.
std::string WriteTranscriptXml(const TranscriptData& data, XmlKind kind);

/// Reads what the XML holds into `data` and leaves the rest of it alone; paragraphs are added to
/// those that are there. Document types, entities and anything beyond the text itself are refused.
/// The text is changed: bytes that XML forbids become blanks.
Result ReadTranscriptXml(std::string& xml, TranscriptData& data);
/// Only what stands in the root element: `info` and the numbers of the layout.
Result ReadTranscriptXmlRoot(std::string& xml, TranscriptData& data);

}  // namespace quorvex
