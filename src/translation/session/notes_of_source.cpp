#include "translation/session/notes_of_source.h"

#include <vector>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/log.h"
#include "document/document_registry.h"
#include "document/files/job_files.h"
#include "document/files/named_recordings.h"
#include "document/files/notes_owner.h"
#include "document/files/saving.h"
#include "document/notes/deleted_sittings.h"
#include "document/notes/redacted_strokes.h"
#include "translation/blocks/quiet_reading.h"
#include "translation/strokes/stroke_source.h"
#include "writers/notes/gaps.h"
#include "writers/notes/repeated_strokes.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

/// What was put under seal elsewhere in the job doesn't go out with the volume.
Result CopyPart(const CEngDoc& volume, const fs::path& from, const fs::path& to) {
  OpenDocuments<CNoteDoc>& open = DocumentRegistry::Get().notes;
  auto notes = open.Open(from);
  if (!notes) return Result::Failure(PathText(from) + " could not be read.");
  const std::vector<TimedStroke> strokes =
      PutIntoGaps(notes->ReadStrokes(0, notes->GetStrokeCount())).strokes;
  open.Close(notes);
  notes = open.Open(to);
  if (!notes) return Result::Failure(PathText(to) + " could not be written.");
  const Result copied =
      notes->AppendStrokes(LeaveOut(FindPassagesOfOthers(volume, strokes), strokes));
  open.Close(notes);
  if (!copied) DeleteFileForced(to);  // a part would be taken for the whole
  return copied;
}

}  // namespace

void TakeNotesOfSource(const fs::path& transcript) {
  const fs::path own = GetNotesOfJob(transcript);
  const auto text = PathExists(own) ? nullptr : ReadJobQuietly(transcript);
  if (!text) return;
  text->SetPath(transcript);
  // Whoever has emptied a copy begins a job of its own.
  const fs::path notes = HasWordsOfStrokes(*text) ? FindNotes(*text) : own;
  if (notes == own) return;
  const bool is_volume = !ListNamedRecordings(text->header(), kOthersRecording).empty();
  const Result taken = is_volume ? CopyPart(*text, notes, own) : CopyFileWhole(notes, own);
  if (!taken) WriteLog(taken.reason());
  if (!taken || !is_volume) return;
  auto& transcripts = DocumentRegistry::Get().transcripts;
  auto volume = transcripts.Open(transcript);
  if (!volume) return;
  LeaveOutNotes(*volume);  // they are in the text already
  volume->Get<Saving>().Finish(false);
  transcripts.Close(volume);
}

}  // namespace quorvex
