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
  if (outcome.file && !backup_folder.empty()) outcome.backup = WriteBackup();
  return outcome;
}

Result SavingJob::WriteBackup() const {
  return WriteAutoBackup(backup_folder, FindBackupName(backup_folder, path, created_), block_,
                         kTranscriptSignature);
}

}  // namespace quorvex
