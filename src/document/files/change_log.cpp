#include "document/files/change_log.h"

#include <cerrno>
#include <cstdint>
#include <cstdio>
#include <optional>
#include <system_error>
#include <utility>
#include <vector>

#include <fcntl.h>
#include <sys/stat.h>
#include <unistd.h>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/text/code_page.h"
#include "document/files/change_log_merge.h"
#include "document/files/transcript_file.h"
#include "document/xml/transcript_xml.h"
#include "settings/user_set.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;

constexpr std::size_t kSizeBytes = 4;

std::string SizeBytes(std::size_t size) {
  std::string bytes;
  for (std::size_t i = 0; i < kSizeBytes; ++i) bytes += static_cast<char>(size >> (8 * i));
  return bytes;
}

/// The whole records of a log, in order. A record is the size of a block and the block.
std::vector<std::string_view> SplitRecords(std::string_view log) {
  std::vector<std::string_view> records;
  while (log.size() > kSizeBytes) {
    std::size_t size = 0;
    for (std::size_t i = 0; i < kSizeBytes; ++i) {
      size |= std::size_t{static_cast<unsigned char>(log[i])} << (8 * i);
    }
    if (size == 0 || size > log.size() - kSizeBytes) break;
    records.push_back(log.substr(0, kSizeBytes + size));
    log.remove_prefix(kSizeBytes + size);
  }
  return records;
}

bool ReadRecordXml(std::string_view record, std::string& xml) {
  return bool(DecompressBlock(record.substr(kSizeBytes), xml));
}

bool IsWhole(std::string_view record) {
  std::string xml;
  return ReadRecordXml(record, xml);
}

struct RecordOrigin {
  int save_id = 0;
  std::u16string created;
};

/// Nothing for a record that can't be read.
std::optional<RecordOrigin> ReadOrigin(std::string& xml) {
  TranscriptData data;
  if (!ReadTranscriptXmlRoot(xml, data)) return {};
  return RecordOrigin{data.GetInfoInt(DocInfoKey::kSaveId), data.info[DocInfoKey::kDateTime]};
}

void ApplyRecord(std::string& xml, TranscriptData& data, ParagraphMerge& merge) {
  TranscriptData changed = data;  // holds no paragraphs at this time
  if (!ReadTranscriptXml(xml, changed)) return;
  merge.Apply(std::exchange(changed.paragraphs, {}));
  data = std::move(changed);
}

class Descriptor {
 public:
  explicit Descriptor(const fs::path& path)
      : number_(open(path.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600)) {}
  ~Descriptor() {
    if (number_ >= 0) close(number_);
  }
  Descriptor(const Descriptor&) = delete;
  Descriptor& operator=(const Descriptor&) = delete;

  explicit operator bool() const { return number_ >= 0; }
  int number() const { return number_; }

  bool Write(std::string_view bytes, off_t at) const {
    while (!bytes.empty()) {
      const ssize_t written = pwrite(number_, bytes.data(), bytes.size(), at);
      if (written < 0 && errno == EINTR) continue;
      if (written <= 0) return false;
      bytes.remove_prefix(static_cast<std::size_t>(written));
      at += written;
    }
    return true;
  }

 private:
  int number_;
};

Result WriteFailure(const fs::path& path) {
  return Result::Failure(PathText(path) + " could not be written: " +
                         Utf8ToNarrow(std::generic_category().message(errno)) + ".");
}

std::size_t SizeOfWholeRecords(std::string_view log) {
  std::vector<std::string_view> records = SplitRecords(log);
  // A power cut may leave a last record of the right size with nothing in it.
  while (!records.empty() && !IsWhole(records.back())) records.pop_back();
  std::size_t size = 0;
  for (const std::string_view record : records) size += record.size();
  return size;
}

}  // namespace

fs::path ChangeLog::PathFor(const fs::path& transcript) {
  std::error_code error;
  fs::path whole = fs::weakly_canonical(fs::absolute(transcript, error), error);
  if (whole.empty()) whole = transcript;
  std::uint64_t mark = 0xCBF29CE484222325;  // FNV-1a: the same in every version of the program
  for (const char c : whole.native()) {
    mark = (mark ^ static_cast<unsigned char>(c)) * 0x100000001B3;
  }
  char text[24];
  std::snprintf(text, sizeof text, "-%08X.elg", static_cast<unsigned>(mark ^ mark >> 32));
  // With a dot in front: the folder is often that of the jobs, where the log is to stay hidden.
  // A name as long as names may be has no room for more; the mark tells jobs apart anyway.
  constexpr std::size_t kReadable = 200;
  const std::string name = whole.stem().native().substr(0, kReadable);
  return GetUserSet().ResolveFolder("LOG") / ("." + name + text);
}

bool ChangeLog::Exists() const {
  std::error_code error;
  return fs::exists(path_, error);
}

Result ChangeLog::Append(std::string_view block) {
  const std::lock_guard lock(mutex_);
  const Descriptor file(path_);
  struct stat status {};
  if (!file || fstat(file.number(), &status) != 0) return WriteFailure(path_);
  off_t end = status.st_size;
  if (!checked_ && end > 0) {
    std::string log;
    if (const Result read = ReadWholeFile(path_, log); !read) return read;
    end = static_cast<off_t>(SizeOfWholeRecords(log));
    if (ftruncate(file.number(), end) != 0) return WriteFailure(path_);
  }
  checked_ = true;
  if (FileStepFails("write", path_) || !file.Write(SizeBytes(block.size()), end) ||
      !file.Write(block, end + static_cast<off_t>(kSizeBytes)) || fdatasync(file.number()) != 0) {
    const Result failure = WriteFailure(path_);
    checked_ = ftruncate(file.number(), end) == 0;
    return failure;
  }
  return Result::Ok();
}

Result ChangeLog::KeepSince(int save_id) {
  const std::lock_guard lock(mutex_);
  std::string log;
  if (!ReadWholeFile(path_, log)) return Result::Ok();
  std::string kept;
  for (const std::string_view record : SplitRecords(log)) {
    std::string xml;
    if (!ReadRecordXml(record, xml)) continue;
    const auto origin = ReadOrigin(xml);
    if (origin && origin->save_id >= save_id) kept += record;
  }
  if (!kept.empty())
    return ReplaceFile(path_, kept, fs::perms::owner_read | fs::perms::owner_write);
  return DeleteFileForced(path_) ? Result::Ok() : WriteFailure(path_);
}

void ChangeLog::SetAside() {
  const std::lock_guard lock(mutex_);
  std::error_code ignored;
  fs::rename(path_, fs::path(path_) += ".old", ignored);
}

int ChangeLog::Replay(TranscriptData& data) const {
  const std::lock_guard lock(mutex_);
  std::string log;
  if (!ReadWholeFile(path_, log)) return 0;
  const int save_id = data.GetInfoInt(DocInfoKey::kSaveId);
  const std::u16string created = data.info[DocInfoKey::kDateTime];
  ParagraphMerge merge(std::exchange(data.paragraphs, {}));
  int applied = 0;
  // A later save's records continue those of this one, but not a gap: the file may be an older copy
  // that somebody has put back.
  bool continues = false;
  for (const std::string_view record : SplitRecords(log)) {
    std::string xml;
    if (!ReadRecordXml(record, xml)) continue;
    const auto origin = ReadOrigin(xml);
    if (!origin || origin->created != created) continue;
    if (origin->save_id <= save_id) continues = origin->save_id == save_id;
    if (!continues) continue;
    ApplyRecord(xml, data, merge);
    ++applied;
  }
  // The number of a save that never reached the file stays taken.
  data.paragraphs = merge.Take();
  return applied;
}

int ChangeLog::Rebuild(TranscriptData& data) const {
  const std::lock_guard lock(mutex_);
  std::string log;
  if (!ReadWholeFile(path_, log)) return 0;
  ParagraphMerge merge({});
  int applied = 0;
  for (const std::string_view record : SplitRecords(log)) {
    std::string xml;
    if (!ReadRecordXml(record, xml)) continue;
    const auto origin = ReadOrigin(xml);
    if (!origin) continue;
    if (applied > 0 && origin->created != data.info[DocInfoKey::kDateTime]) {
      merge = ParagraphMerge({});  // of another transcript that had this path before
      applied = 0;
    }
    ApplyRecord(xml, data, merge);
    ++applied;
  }
  data.paragraphs = merge.Take();
  return applied;
}

}  // namespace quorvex
