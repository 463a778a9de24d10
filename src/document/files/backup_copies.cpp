#include "document/files/backup_copies.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "core/files/files.h"
#include "core/files/path_text.h"
#include "core/files/paths.h"
#include "core/text/chars.h"
#include "document/files/change_log.h"
#include "document/files/notes_owner.h"
#include "document/files/save_history.h"
#include "document/files/transcript_file.h"
#include "document/xml/transcript_xml.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

constexpr char kFirstEarlier = 'a', kLastEarlier = 'e';

std::string FirstSeries(const fs::path& transcript) { return PathText(transcript.stem()) + ".bk"; }

/// The name of a copy without its last digit, which is the same for the whole series.
std::string SeriesOf(const fs::path& copy) {
  const std::string name = PathText(copy.filename());
  return name.substr(0, name.size() - 1);
}

}  // namespace

BackupCopies::BackupCopies(fs::path folder, const fs::path& transcript, std::u16string created)
    : folder_(std::move(folder)),
      transcript_(WholePath(transcript)),
      created_(std::move(created)) {}

fs::path BackupCopies::CopyPath(const std::string& series, char digit) const {
  return folder_ / NameFromText(series + digit);
}

fs::path BackupCopies::NotePath(const std::string& series) const {
  return folder_ / NameFromText("." + series + ".origin");
}

fs::path BackupCopies::ReadOrigin(const std::string& series) const {
  std::string origin;
  return ReadWholeFile(NotePath(series), origin) ? fs::path(origin) : fs::path();
}

void BackupCopies::NoteOrigin(const std::string& series) const {
  if (ReadOrigin(series) == transcript_) return;
  // When the note can't be written, an old one is deleted. Copies without a note are still offered,
  // with a warning.
  if (!ReplaceFile(NotePath(series), transcript_.native())) DeleteFileForced(NotePath(series));
}

/// Whether copies whose note names this path belong to another transcript, which is still there.
/// That name may have passed to the next job.
bool BackupCopies::IsElsewhere(const fs::path& origin, const fs::path& copy) const {
  if (origin.empty() || origin == transcript_ || !PathExists(origin)) return false;
  if (created_.empty() || ReadCreation(copy) != created_) return true;
  return ReadCreation(origin).value_or(created_) == created_;
}

/// The series to which this transcript's copies belong, or a free one.
std::string BackupCopies::FindSeries() const {
  std::string series = FirstSeries(transcript_);
  for (char mark = 'b'; mark <= 'z'; ++mark) {
    std::error_code error;
    if (!fs::exists(CopyPath(series, '0'), error)) break;
    const auto found = ReadCreation(CopyPath(series, '0'));
    if ((!found || *found == created_) && !IsElsewhere(ReadOrigin(series), CopyPath(series, '0'))) {
      break;
    }
    series = FirstSeries(transcript_) + mark;
  }
  return series;
}

fs::path BackupCopies::EarlierPath(const std::string& series, char mark) const {
  return folder_ / NameFromText("." + series + ".earlier-" + mark);
}

void BackupCopies::KeepLastOfOpening(const std::string& series) const {
  TranscriptData oldest;
  TranscriptData next;
  const fs::path leaving = CopyPath(series, '9');
  if (!ReadTranscriptInfo(leaving, oldest) || !ReadTranscriptInfo(CopyPath(series, '8'), next) ||
      SaveHistory(next.info[DocInfoKey::kSaves])
          .IsOfSameOpening(SaveHistory(oldest.info[DocInfoKey::kSaves]))) {
    return;
  }
  std::error_code ignored;
  for (char mark = kLastEarlier; mark > kFirstEarlier; --mark) {
    fs::rename(EarlierPath(series, static_cast<char>(mark - 1)), EarlierPath(series, mark),
               ignored);
  }
  fs::rename(leaving, EarlierPath(series, kFirstEarlier), ignored);
}

std::vector<fs::path> BackupCopies::FindEarlier() const {
  const std::string series = FindSeries();
  std::vector<fs::path> copies;
  for (char mark = kFirstEarlier; mark <= kLastEarlier; ++mark) {
    const fs::path copy = EarlierPath(series, mark);
    if (ReadCreation(copy) == created_) copies.push_back(copy);
  }
  return copies;
}

Result BackupCopies::Add(std::string_view content, std::string_view start) const {
  const std::string series = FindSeries();
  KeepLastOfOpening(series);
  const Result written = WriteAutoBackup(folder_, series, content, start);
  if (written) NoteOrigin(series);
  return written;
}

void BackupCopies::FollowTo(const fs::path& renamed) const {
  const std::string from = FindSeries();
  if (ReadCreation(CopyPath(from, '0')) != created_) return;
  const BackupCopies target(folder_, renamed, created_);
  const std::string to = target.FindSeries();
  for (char digit = '0'; digit <= '9'; ++digit) {
    std::error_code ignored;
    fs::rename(CopyPath(from, digit), CopyPath(to, digit), ignored);
  }
  for (char mark = kFirstEarlier; mark <= kLastEarlier; ++mark) {
    std::error_code ignored;
    fs::rename(EarlierPath(from, mark), EarlierPath(to, mark), ignored);
  }
  DeleteFileForced(NotePath(from));
  target.NoteOrigin(to);
}

void BackupCopies::Disown() const {
  for (const fs::path& newest : FindFiles(folder_, FirstSeries(transcript_) + "*0")) {
    if (ReadOrigin(SeriesOf(newest)) == transcript_) DeleteFileForced(NotePath(SeriesOf(newest)));
  }
}

std::vector<BackupCopies::Copy> BackupCopies::Find() const {
  // If the time of creation is known, copies are also found that were made under another name.
  const std::string own_name = FirstSeries(transcript_) + '*';
  std::vector<Copy> copies;
  for (const fs::path& file : FindFiles(folder_, created_.empty() ? own_name : "*.bk*")) {
    if (!IsDigitChar(file.native().back())) continue;
    const fs::path origin = ReadOrigin(SeriesOf(file));
    const auto found = IsElsewhere(origin, file) ? std::nullopt : ReadCreation(file);
    if (!found || (!created_.empty() && *found != created_)) continue;
    const bool is_same = !created_.empty() && MatchesPattern(PathText(file.filename()), own_name);
    copies.push_back({file, is_same || origin == transcript_, origin});
  }
  std::ranges::stable_sort(copies, std::greater(), [](const Copy& copy) {
    std::error_code error;
    return std::pair(copy.is_certain, fs::last_write_time(copy.file, error));
  });
  return copies;
}

fs::path BackupCopies::FindOther(const fs::path& copy) const {
  const fs::path origin = ReadOrigin(SeriesOf(copy));
  if (IsElsewhere(origin, copy)) return origin;
  return AreOfDifferentJobs(copy, transcript_) ? copy : fs::path();
}

Result KeepPresentVersion(const fs::path& backup_folder, const fs::path& transcript) {
  std::string present;
  if (!PathExists(transcript)) return Result::Ok();
  if (Result read = ReadWholeFile(transcript, present); !read || present.empty()) return read;
  TranscriptData data;
  if (!ReadTranscript(present, data)) {
    (void)ReadTranscriptInfo(transcript, data);
  } else if (ChangeLog(ChangeLog::PathFor(transcript)).Replay(data).applied > 0) {
    // A crash has left a part of this version in the change log only.
    present = std::string(kTranscriptSignature) +
              CompressBlock(WriteTranscriptXml(data, XmlKind::kTranscript));
  }
  const BackupCopies backups(backup_folder, transcript, data.info[DocInfoKey::kDateTime]);
  for (const BackupCopies::Copy& copy : backups.Find()) {
    std::string kept;
    if (ReadWholeFile(copy.file, kept) && kept == present) return Result::Ok();
  }
  return backups.Add(present);
}

}  // namespace quorvex
