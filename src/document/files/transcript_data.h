#pragma once

#include <map>
#include <string>
#include <vector>

#include "document/job/doc_info.h"
#include "document/job/source_entries.h"
#include "document/model/paragraph_content.h"
#include "document/model/transcript_header.h"
#include "document/pages/paragraph_layout.h"

namespace quorvex {

class CEngDoc;
class CParagraph;

/// What those who read along live have of a paragraph.
struct StoredAir {
  std::u16string marks;  ///< see AirMarks::Describe
  int corrected = 0;     ///< 1: something has changed since they got it
  int page = 0;          ///< page and line at which viewers know it to begin; 0 if none does
  int line = 0;
};

/// A paragraph as transcript files and change logs keep it.
struct StoredParagraph {
  ParagraphContent content;
  PagePosition first_line;
  StoredAir air;
  std::u16string letters;  ///< their names, while others may still have edits that use them

  // Only in change logs: the neighbours' ids, and whether the paragraph was deleted.
  int next_id = 0;
  int previous_id = 0;
  bool deleted = false;
  // Only in change logs: how much of a long paragraph's text and strokes stays as in the last
  // record. `content` holds just the rest.
  int kept_text = 0;
  int kept_units = 0;
};

struct StoredMarker {
  std::string label;
  int paragraph = 0;
  int index = 0;

  bool operator==(const StoredMarker&) const = default;
};

/// The content of a transcript file as a value. It is either a snapshot that a thread can write
/// while the document changes, or what was read from a file.
struct TranscriptData {
  std::map<DocInfoKey, std::u16string> info;
  int edit_paragraph = 1;
  int edit_index = 0;
  TranscriptHeader header;
  std::vector<bool> audio_blocks;
  std::vector<StoredMarker> markers;
  std::vector<StoredParagraph> paragraphs;
  /// The entries that have written the paragraphs; in a change log only the new ones.
  std::vector<SourceEntry> entries;
  std::u16string logged_for;  ///< only in change logs: path of the transcript

  int GetInfoInt(DocInfoKey key) const;
};

/// A snapshot without any paragraphs.
TranscriptData TakeHeaderSnapshot(const CEngDoc& document);
/// Snapshots for writing into a file. Indexes in them count the text as it will be when the file is
/// read, which may differ from the present text.
TranscriptData TakeSnapshot(const CEngDoc& document);
TranscriptData TakeFileHeaderSnapshot(const CEngDoc& document);
std::vector<StoredMarker> TakeFileMarkers(const CEngDoc& document);
StoredParagraph TakeParagraphSnapshot(const CEngDoc& document, const CParagraph& paragraph);

/// Replaces the document's content. Nothing in it counts as changed afterwards.
void LoadSnapshot(CEngDoc& document, TranscriptData data);
/// Replaces everything but the paragraphs, which counts as a change.
void LoadHeaderSnapshot(CEngDoc& document, TranscriptData data);

}  // namespace quorvex
