#include "document/files/logged_work.h"

#include <algorithm>
#include <functional>
#include <set>
#include <string>
#include <unordered_map>
#include <utility>
#include <vector>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "document/files/change_log.h"
#include "document/files/saving_job.h"
#include "document/files/transcript_file.h"
#include "settings/user_set.h"
#include "string_ids/document.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

/// A transcript of the logged paragraphs whose text or strokes `data` lacks.
TranscriptData FindMissingWork(const ChangeLog& log, const TranscriptData& data) {
  TranscriptData logged;
  logged.header = data.header;
  log.Rebuild(logged);
  std::unordered_map<int, const ParagraphContent*> present;
  for (const StoredParagraph& paragraph : data.paragraphs) {
    present[paragraph.content.id] = &paragraph.content;
  }
  std::erase_if(logged.paragraphs, [&present](const StoredParagraph& paragraph) {
    const ParagraphContent& content = paragraph.content;
    const ParagraphContent* const own = present[content.id];
    if (content.text.empty() && content.units.empty()) return true;
    return own != nullptr && own->text == content.text && own->units == content.units;
  });
  logged.markers.clear();
  logged.info.erase(DocInfoKey::kSaveId);  // so that no log is taken for its own
  return logged;
}

/// Saves paragraphs that only the log has in a transcript beside this one. False when that fails;
/// then the log has to be kept.
bool RescueMissingWork(const fs::path& transcript, const ChangeLog& log,
                       const TranscriptData& data) {
  TranscriptData missing = FindMissingWork(log, data);
  if (missing.paragraphs.empty()) return true;
  SavingJob job(std::move(missing));
  fs::path rescued = FindNameBeside(transcript, "recovered");
  Result written = job.WriteTo(rescued).file;
  if (!written) {
    rescued = FindNameBeside(GetUserSet().documents_folder() / transcript.filename(), "recovered");
    written = job.WriteTo(rescued).file;
  }
  if (written) {
    ShowAlert(str::kLoggedWorkRescued, Buttons::kOk, PathText(rescued));
  } else {
    ShowAlert(str::kLoggedWorkNotRescued, Buttons::kOk, written.reason());
  }
  return bool(written);
}

bool Replay(const fs::path& transcript, ChangeLog& log, TranscriptData& data) {
  if (!log.Exists()) return false;
  const ChangeLog::Replayed replayed = log.Replay(data);
  const bool is_all_safe = replayed.left_out == 0 || RescueMissingWork(transcript, log, data);
  if (replayed.applied > 0) {
    // The next record will replace everything behind a damaged one, so a copy of the log is kept.
    if (!is_all_safe) log.CopyAside();
    return true;
  }
  // These records belong to another transcript or another state of this one, so new records must
  // not follow them.
  if (!is_all_safe || !DeleteFileForced(log.path())) log.SetAside();
  return false;
}

/// Whether the transcript to which a log belongs is no longer at its old path. Otherwise this one
/// is a copy and must not take the log.
bool HasLeftItsPlace(const ChangeLog::Origin& origin) {
  TranscriptData there;
  if (ReadTranscriptInfo(origin.transcript, there)) {
    return there.info[DocInfoKey::kDateTime] != origin.created;
  }
  std::error_code error;
  return !fs::exists(origin.transcript, error) && !FileLock::TryLock(origin.transcript).IsBusy();
}

bool Continues(const ChangeLog& log, const TranscriptData& data) {
  TranscriptData trial;
  trial.info = data.info;
  return log.Replay(trial).applied > 0 && !trial.paragraphs.empty();
}

struct LeftLog {
  fs::path file;
  fs::path transcript;  ///< its former path
  /// Whether the transcript was moved or renamed here. If not, the log came from another computer,
  /// where the folder has another path and somebody may still be writing.
  bool was_moved = false;
};

/// The logs that a transcript seems to have had under another path, the latest first.
std::vector<LeftLog> FindLeftLogs(const fs::path& transcript, const TranscriptData& data) {
  std::vector<LeftLog> left;
  const auto created = data.info.find(DocInfoKey::kDateTime);
  if (created == data.info.end() || created->second.empty()) return left;
  const fs::path whole = WholePath(transcript);
  std::set<fs::path> files;
  for (const fs::path& file : ChangeLog::FindAll()) files.insert(WholePath(file));
  const std::vector<fs::path> beside = ChangeLog::FindAll(whole.parent_path());
  files.insert(beside.begin(), beside.end());
  for (const fs::path& file : files) {
    const ChangeLog log(file);
    const auto origin = log.ReadOrigin();
    if (!origin || origin->created != created->second || origin->transcript.empty()) continue;
    const fs::path& before = origin->transcript;
    const bool has_left = before == whole || HasLeftItsPlace(*origin);
    const bool came_along =
        before.filename() == whole.filename() && file.parent_path() == whole.parent_path();
    if ((!has_left && !came_along) || !Continues(log, data)) continue;
    left.push_back({file, before, has_left && PathExists(before.parent_path())});
  }
  std::ranges::stable_sort(left, std::ranges::greater(), [](const LeftLog& log) {
    std::error_code error;
    return fs::last_write_time(log.file, error);
  });
  return left;
}

/// Reads a transcript once more if somebody has saved it since. What he had logged until then is
/// only in the file now.
bool ReadSavedSince(const fs::path& transcript, TranscriptData& data) {
  TranscriptData present;
  std::string file;
  if (!ReadTranscriptInfo(transcript, present) ||
      present.info[DocInfoKey::kSaveId] == data.info[DocInfoKey::kSaveId]) {
    return false;
  }
  present = {};
  present.header = data.header;
  if (!ReadWholeFile(transcript, file) || !ReadTranscript(file, present)) return false;
  data = std::move(present);
  return true;
}

/// Makes the log that a transcript had under another path its own, if the user agrees. He isn't
/// asked about one of the same name from another computer, which keeps its log.
bool AdoptLeftLog(const fs::path& transcript, const ChangeLog& own, const TranscriptData& data) {
  for (const LeftLog& left : FindLeftLogs(transcript, data)) {
    const bool is_certain = !left.was_moved && left.transcript.filename() == transcript.filename();
    if (!is_certain && ShowAlert(str::kPutLoggedWorkBack, Buttons::kYesNo,
                                 PathText(left.transcript)) != Answer::kYes) {
      continue;
    }
    std::error_code error;
    left.was_moved ? fs::rename(left.file, own.path(), error)
                   : void(fs::copy_file(left.file, own.path(), error));
    if (!error) return true;
    RescueMissingWork(transcript, ChangeLog(left.file), data);
  }
  return false;
}

}  // namespace

bool TakeUpLoggedWork(const fs::path& transcript, TranscriptData& data) {
  ChangeLog log(ChangeLog::PathFor(transcript));
  return Replay(transcript, log, data) ||
         (AdoptLeftLog(transcript, log, data) && Replay(transcript, log, data));
}

bool ReadOwnLog(const fs::path& transcript, TranscriptData& data) {
  const ChangeLog log(ChangeLog::PathFor(transcript));
  return log.Replay(data).applied > 0 ||
         (ReadSavedSince(transcript, data) && ReadOwnLog(transcript, data));
}

bool ReadLoggedWork(const fs::path& transcript, TranscriptData& data) {
  if (ReadOwnLog(transcript, data)) return true;
  if (ChangeLog(ChangeLog::PathFor(transcript)).Exists()) return false;
  const std::vector<LeftLog> left = FindLeftLogs(transcript, data);
  return (!left.empty() && ChangeLog(left.front().file).Replay(data).applied > 0) ||
         (ReadSavedSince(transcript, data) && ReadLoggedWork(transcript, data));
}

bool WasTakenAway(const fs::path& transcript) {
  std::error_code error;
  if (transcript.empty() || fs::exists(transcript, error)) return false;
  const auto origin = ChangeLog(ChangeLog::PathFor(transcript)).ReadOrigin();
  return origin &&
         std::ranges::none_of(FindFiles(transcript.parent_path(), "*.qvx"), [&](const auto& file) {
           TranscriptData other;
           return ReadTranscriptInfo(file, other) &&
                  other.info[DocInfoKey::kDateTime] == origin->created;
         });
}

}  // namespace quorvex
