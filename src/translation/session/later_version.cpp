#include "translation/session/later_version.h"

#include <algorithm>
#include <functional>
#include <iterator>
#include <vector>

#include "document/eng_doc.h"
#include "document/files/backup_copies.h"
#include "document/files/save_history.h"
#include "document/files/transcript_file.h"
#include "document/notes/redacted_strokes.h"
#include "settings/user_set.h"
#include "translation/blocks/quiet_reading.h"
#include "translation/session/live_mark.h"
#include "writers/notes/note_doc.h"

namespace quorvex {
namespace {

/// The last copy of the transcript at `path` whose beginning is as it should be. A whole day takes
/// long to read, and people may be speaking.
std::shared_ptr<CEngDoc> ReadCopy(const std::filesystem::path& path, const CEngDoc& transcript,
                                  const std::function<bool(const CEngDoc& beginning)>& is_wanted,
                                  const std::function<bool(const CEngDoc& copy)>& is_right = {}) {
  const std::u16string created = transcript.GetInfoString(DocInfoKey::kDateTime);
  const std::filesystem::path folder = GetUserSet().ResolveFolder("BACKUP");
  std::vector<std::filesystem::path> files;
  for (const auto& copy : BackupCopies(folder, path, {}).Find()) files.push_back(copy.file);
  std::ranges::copy(BackupCopies(folder, path, created).FindEarlier(), std::back_inserter(files));
  for (const std::filesystem::path& file : files) {
    TranscriptData data;
    if (!ReadTranscriptInfo(file, data) || data.info[DocInfoKey::kDateTime] != created) continue;
    CEngDoc beginning;
    for (const auto& [key, value] : data.info) beginning.SetInfoString(key, value);
    if (!is_wanted(beginning)) continue;
    const auto read = ReadQuietly(file);
    if (!read || (is_right && !is_right(*read))) continue;
    read->SetPath(file);
    return read;
  }
  return nullptr;
}

}  // namespace

std::shared_ptr<CEngDoc> ReadLaterVersion(const std::filesystem::path& path,
                                          const CEngDoc& transcript, const CNoteDoc& notes,
                                          int first) {
  first = FindFirstWithoutText(transcript, notes, first);
  if (first >= notes.GetStrokeCount()) return nullptr;
  return ReadCopy(
      path, transcript, [first](const CEngDoc& beginning) { return CountHeld(beginning) > first; },
      [&](const CEngDoc& copy) { return FindFirstWithoutText(copy, notes, 0) > first; });
}

std::shared_ptr<CEngDoc> ReadReplacedVersion(const CEngDoc& transcript) {
  const SaveHistory own(transcript);
  return ReadCopy(transcript.GetPath(), transcript, [&own](const CEngDoc& beginning) {
    return !own.Includes(SaveHistory(beginning));
  });
}

std::shared_ptr<CEngDoc> ReadCommonVersion(const CEngDoc& transcript, const CEngDoc& later) {
  const SaveHistory own(transcript);
  const SaveHistory its(later);
  if (own.IsKnown() && its.Includes(own)) {
    const auto copy = std::make_shared<CEngDoc>(transcript.user());
    LoadSnapshot(*copy, TakeSnapshot(transcript));
    return copy;
  }
  return ReadCopy(transcript.GetPath(), transcript, [&](const CEngDoc& beginning) {
    const SaveHistory common(beginning);
    return common.IsKnown() && own.Includes(common) && its.Includes(common);
  });
}

void ForgetReplacedVersions(CEngDoc& transcript) {
  while (const auto replaced = ReadReplacedVersion(transcript)) {
    SaveHistory history(transcript);
    history.Add(SaveHistory(*replaced));
    history.KeepIn(transcript);
  }
}

void RedactLike(const CEngDoc& later, CEngDoc& transcript, bool are_merged) {
  RedactedStrokes redacted(later);
  redacted.Follow(later);
  redacted.KeepIn(transcript);
  if (!are_merged) redacted.RedactIn(transcript);
}

void TakeOverRedactions(CEngDoc& transcript, const CNoteDoc& notes, int first) {
  if (!ComesFrom(transcript, notes)) return;
  const auto later = ReadLaterVersion(transcript.GetPath(), transcript, notes, first);
  if (later) RedactLike(*later, transcript);
}

}  // namespace quorvex
