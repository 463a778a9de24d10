#include "document/files/saving_job.h"

#include <utility>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "document/files/backup_copies.h"
#include "document/files/transcript_file.h"
#include "document/xml/transcript_xml.h"

namespace quorvex {

SavingJob::SavingJob(TranscriptData data)
    : data_(std::move(data)),
      save_id_(data_.GetInfoInt(DocInfoKey::kSaveId)),
      created_(data_.info[DocInfoKey::kDateTime]) {}

SavingJob::Outcome SavingJob::WriteTo(const std::filesystem::path& file) {
  if (block_.empty()) {
    block_ = CompressBlock(WriteTranscriptXml(data_, XmlKind::kTranscript));
    data_ = {};
  }
  FileReplacement replacement(file);
  replacement.Write(kTranscriptSignature);
  replacement.Write(block_);
  Outcome outcome{.file = replacement.Commit()};
  if (outcome.file) outcome.backup = AddBackup();
  return outcome;
}

Result SavingJob::AddBackup() const {
  if (backup_folder.empty()) return Result::Ok();
  return BackupCopies(backup_folder, path, created_).Add(block_, kTranscriptSignature);
}

SavingJob::Outcome SavingJob::Write() {
  if (home) {
    if (Result there = home->Check(path); !there) return {.file = std::move(there)};
  }
  std::filesystem::path other_version;
  if (Result kept = KeepOtherVersion(other_version); !kept) return {.file = std::move(kept)};
  Outcome outcome = WriteTo(path);
  outcome.other_version = std::move(other_version);
  if (outcome.file) known_file = FileDigest(std::string(kTranscriptSignature) + block_);
  return outcome;
}

/// Copies the present file if somebody else has changed it, since not every program respects the
/// lock.
Result SavingJob::KeepOtherVersion(std::filesystem::path& kept) {
  std::error_code error;
  if (!known_file || !std::filesystem::is_regular_file(path, error)) return Result::Ok();
  std::string content;
  if (Result read = ReadWholeFile(path, content); !read) return read;
  if (content.empty() || FileDigest(content) == known_file) return Result::Ok();
  const std::filesystem::path name = FindNameBeside(path, "other version");
  if (Result copied = CopyFileWhole(path, name); !copied) return copied;
  kept = name;
  known_file = FileDigest(content);
  return Result::Ok();
}

}  // namespace quorvex
