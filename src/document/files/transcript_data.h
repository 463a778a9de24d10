#pragma once

#include <map>
#include <string>
#include <vector>

#include "document/job/doc_info.h"
#include "document/model/paragraph_content.h"
#include "document/model/transcript_header.h"
#include "document/pages/paragraph_layout.h"

namespace quorvex {

class CEngDoc;
class CParagraph;

/// A paragraph as transcript files and change logs keep it.
struct StoredParagraph {
  ParagraphContent content;
  PagePosition first_line;

  // Change logs name the neighbours, and paragraphs that are gone.
  int next_id = 0;
  int previous_id = 0;
  bool deleted = false;
  // Of a long paragraph they hold only the end: so much stays as the last record left it.
  int kept_text = 0;
  int kept_units = 0;
};

struct StoredMarker {
  std::string label;
  int paragraph = 0;
  int index = 0;

  bool operator==(const StoredMarker&) const = default;
};

/// Everything that a transcript file holds, as a value: a snapshot that a thread can write while
/// the document goes on, or what a reader found.
struct TranscriptData {
  std::map<DocInfoKey, std::u16string> info;
  int edit_paragraph = 1;
  int edit_index = 0;
  TranscriptHeader header;
  std::vector<bool> audio_blocks;
  std::vector<StoredMarker> markers;
  std::vector<StoredParagraph> paragraphs;
  std::u16string logged_for;  ///< in a change log: where its transcript was

  int GetInfoInt(DocInfoKey key) const;
};

/// The header without any paragraph.
TranscriptData TakeHeaderSnapshot(const CEngDoc& document);
/// For files, as are the next two: places count in the text as it will be read again.
TranscriptData TakeSnapshot(const CEngDoc& document);
TranscriptData TakeFileHeaderSnapshot(const CEngDoc& document);
std::vector<StoredMarker> TakeFileMarkers(const CEngDoc& document);
StoredParagraph TakeParagraphSnapshot(const CEngDoc& document, const CParagraph& paragraph);

/// Puts a transcript into the document. Nothing counts as changed afterwards.
void LoadSnapshot(CEngDoc& document, TranscriptData data);
/// The same for everything but the paragraphs, which counts as changed.
void LoadHeaderSnapshot(CEngDoc& document, TranscriptData data);

}  // namespace quorvex
