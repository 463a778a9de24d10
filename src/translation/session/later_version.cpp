#include "translation/session/later_version.h"

#include "document/eng_doc.h"
#include "document/files/backup_copies.h"
#include "document/files/transcript_file.h"
#include "document/notes/redacted_strokes.h"
#include "settings/user_set.h"
#include "translation/blocks/quiet_reading.h"
#include "translation/session/live_mark.h"
#include "writers/notes/note_doc.h"

namespace quorvex {
namespace {

/// A whole day takes long to read, and people may be speaking. How far a copy goes stands at its
/// beginning.
bool MayKnowMore(const std::filesystem::path& copy, const CEngDoc& transcript, int first) {
  TranscriptData data;
  if (!ReadTranscriptInfo(copy, data)) return false;
  CEngDoc beginning;
  for (const auto& [key, value] : data.info) beginning.SetInfoString(key, value);
  return beginning.GetInfoString(DocInfoKey::kDateTime) ==
             transcript.GetInfoString(DocInfoKey::kDateTime) &&
         CountHeld(beginning) > first;
}

}  // namespace

std::shared_ptr<CEngDoc> ReadLaterVersion(const std::filesystem::path& path,
                                          const CEngDoc& transcript, const CNoteDoc& notes,
                                          int first) {
  first = FindFirstWithoutText(transcript, notes, first);
  if (first >= notes.GetStrokeCount()) return nullptr;
  const BackupCopies copies(GetUserSet().ResolveFolder("BACKUP"), path, {});
  for (const BackupCopies::Copy& copy : copies.Find()) {
    if (!MayKnowMore(copy.file, transcript, first)) continue;
    auto later = ReadQuietly(copy.file);
    if (later && FindFirstWithoutText(*later, notes, 0) > first) return later;
  }
  return nullptr;
}

void TakeOverRedactions(CEngDoc& transcript, const CNoteDoc& notes, int first) {
  if (!ComesFrom(transcript, notes)) return;
  const auto later = ReadLaterVersion(transcript.GetPath(), transcript, notes, first);
  if (!later) return;
  RedactedStrokes redacted(*later);
  redacted.Follow(*later);
  redacted.KeepIn(transcript);
  redacted.RedactIn(transcript);
}

}  // namespace quorvex
