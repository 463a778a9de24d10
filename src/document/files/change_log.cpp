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

#include "core/files/descriptor.h"
#include "core/files/disk_room.h"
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

struct Record {
  std::string_view bytes;  ///< the size of a block, and the block
  std::string xml;
  ChangeLog::Origin origin;
};

/// The first record in these bytes; nothing when it is incomplete or damaged.
std::optional<Record> ReadRecord(std::string_view log) {
  if (log.size() <= kSizeBytes) return {};
  std::size_t size = 0;
  for (std::size_t i = 0; i < kSizeBytes; ++i) {
    size |= std::size_t{static_cast<unsigned char>(log[i])} << (8 * i);
  }
  if (size > log.size() - kSizeBytes) return {};
  Record record;
  record.bytes = log.substr(0, kSizeBytes + size);
  TranscriptData root;
  if (!DecompressBlock(record.bytes.substr(kSizeBytes), record.xml) ||
      !ReadTranscriptXmlRoot(record.xml, root)) {
    return {};
  }
  record.origin = {root.GetInfoInt(DocInfoKey::kSaveId), root.info[DocInfoKey::kDateTime],
                   WideToUtf8(root.logged_for)};
  return record;
}

/// Reads the records of a log in their order and skips damaged data between them.
class RecordReader {
 public:
  explicit RecordReader(std::string_view log) : rest_(log) {}

  std::optional<Record> Next() {
    while (!rest_.empty()) {
      if (std::optional<Record> record = ReadRecord(rest_)) {
        rest_.remove_prefix(record->bytes.size());
        return record;
      }
      met_damage_ = true;
      SkipDamage();
    }
    return {};
  }
  bool met_damage() const { return met_damage_; }

 private:
  /// The damage may have hit the record's size, so the next record is looked for by the first bytes
  /// of its compressed XML.
  void SkipDamage() {
    constexpr std::string_view kStreamStart = "\x78\xDA";
    constexpr std::size_t kBeforeStream = 2 * kSizeBytes;
    const std::size_t stream = rest_.find(kStreamStart, kBeforeStream + 1);
    rest_.remove_prefix(stream == rest_.npos ? rest_.size() : stream - kBeforeStream);
  }

  std::string_view rest_;
  bool met_damage_ = false;
};

bool ApplyRecord(Record& record, TranscriptData& data, ParagraphMerge& merge) {
  TranscriptData changed = data;  // `data` has no paragraphs now; `merge` holds them
  if (!ReadTranscriptXml(record.xml, changed)) return false;
  merge.Apply(std::exchange(changed.paragraphs, {}));
  data = std::move(changed);
  return true;
}

bool WriteAt(const Descriptor& file, std::string_view bytes, off_t at) {
  while (!bytes.empty()) {
    const ssize_t written = pwrite(file.get(), bytes.data(), bytes.size(), at);
    if (written < 0 && errno == EINTR) continue;
    if (written <= 0) return false;
    bytes.remove_prefix(static_cast<std::size_t>(written));
    at += written;
  }
  return true;
}

Result WriteFailure(const fs::path& path) {
  return Result::Failure(PathText(path) + " could not be written: " +
                         Utf8ToNarrow(std::generic_category().message(errno)) + ".");
}

std::size_t SizeOfSoundRecords(std::string_view log) {
  std::size_t size = 0;
  while (std::optional<Record> record = ReadRecord(log.substr(size))) {
    TranscriptData data;
    if (!ReadTranscriptXml(record->xml, data)) break;
    size += record->bytes.size();
  }
  return size;
}

std::vector<fs::path> other_folders;

}  // namespace

fs::path ChangeLog::PathFor(const fs::path& transcript) {
  const fs::path whole = WholePath(transcript);
  std::uint64_t hash = 0xCBF29CE484222325;  // FNV-1a, the same in every version of the program
  for (const char c : whole.native()) {
    hash = (hash ^ static_cast<unsigned char>(c)) * 0x100000001B3;
  }
  char text[24];
  std::snprintf(text, sizeof text, "-%08X.elg", static_cast<unsigned>(hash ^ hash >> 32));
  // The dot hides the log, since the folder is often that of the jobs. The name is cut because a
  // very long one would leave no room; the hash still tells jobs apart.
  constexpr std::size_t kReadable = 200;
  const std::string name = whole.stem().native().substr(0, kReadable);
  const std::string file = "." + name + text;
  const fs::path own = GetUserSet().ResolveFolder("LOG") / file;
  for (const fs::path& folder : other_folders) {
    if (PathExists(own)) break;
    if (PathExists(folder / file)) return folder / file;
  }
  return own;
}

void ChangeLog::SetOtherFolders(std::vector<fs::path> folders) {
  other_folders = std::move(folders);
}

std::vector<fs::path> ChangeLog::FindAll() { return FindAll(GetUserSet().ResolveFolder("LOG")); }

std::vector<fs::path> ChangeLog::FindAll(const fs::path& folder) {
  return FindFiles(folder, ".*.elg");
}

bool ChangeLog::Exists() const {
  std::error_code error;
  return fs::exists(path_, error);
}

Result ChangeLog::Append(TranscriptData record, XmlKind kind) {
  const std::lock_guard lock(mutex_);
  const Descriptor file(open(path_.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600));
  struct stat status {};
  if (!file.IsOpen() || fstat(file.get(), &status) != 0) return WriteFailure(path_);
  off_t end = status.st_size;
  // -1 makes the next call check the whole file, in case something fails from here on.
  if (std::exchange(sound_size_, -1) != end) {
    tails_.Forget();
    std::string log;
    if (const Result read = ReadWholeFile(path_, log); !read) return read;
    end = static_cast<off_t>(SizeOfSoundRecords(log));
    if (ftruncate(file.get(), end) != 0) return WriteFailure(path_);
  }
  tails_.Shorten(record);
  const std::string block = CompressBlock(WriteTranscriptXml(record, kind));
  const std::string bytes = SizeBytes(block.size()) + block;
  if (FileStepFails("write", path_) || !WriteAt(file, bytes, end) || fdatasync(file.get()) != 0) {
    const Result failure = WriteFailure(path_);
    tails_.Forget();
    if (ftruncate(file.get(), end) == 0) sound_size_ = end;
    return failure;
  }
  sound_size_ = end + static_cast<off_t>(bytes.size());
  // Later records may tell where the session's notes go on. A disk that is nearly full is left to
  // these.
  constexpr std::uintmax_t kEnough = 16 * 1024 * 1024;
  std::error_code error;
  if (fs::space(path_, error).available >= kEnough) ReserveRoom(file.get(), sound_size_);
  return Result::Ok();
}

Result ChangeLog::KeepSince(int save_id) {
  const std::lock_guard lock(mutex_);
  std::string log;
  if (!ReadWholeFile(path_, log)) return Result::Ok();
  std::string kept;
  for (RecordReader records(log); const std::optional<Record> record = records.Next();) {
    if (record->origin.save_id >= save_id) kept += record->bytes;
  }
  if (!kept.empty()) return ReplaceFile(path_, kept, kOnlyOwner);
  return DeleteFileForced(path_) ? Result::Ok() : WriteFailure(path_);
}

fs::path ChangeLog::FindPlaceAside() const {
  std::error_code error;
  for (int number = 1;; ++number) {
    const fs::path aside = fs::path(path_).replace_extension(std::to_string(number) + ".elg");
    if (!fs::exists(aside, error)) return aside;
  }
}

void ChangeLog::SetAside() {
  const std::lock_guard lock(mutex_);
  std::error_code ignored;
  fs::rename(path_, FindPlaceAside(), ignored);
}

void ChangeLog::CopyAside() const {
  const std::lock_guard lock(mutex_);
  std::error_code ignored;
  fs::copy_file(path_, FindPlaceAside(), ignored);
}

std::optional<ChangeLog::Origin> ChangeLog::ReadOrigin() const {
  const std::lock_guard lock(mutex_);
  std::string log;
  if (!ReadWholeFile(path_, log)) return {};
  const std::optional<Record> first = RecordReader(log).Next();
  return first ? std::optional(first->origin) : std::nullopt;
}

ChangeLog::Replayed ChangeLog::Replay(TranscriptData& data) const {
  const std::lock_guard lock(mutex_);
  std::string log;
  if (!ReadWholeFile(path_, log)) return {};
  const int save_id = data.GetInfoInt(DocInfoKey::kSaveId);
  const std::u16string created = data.info[DocInfoKey::kDateTime];
  ParagraphMerge merge(std::exchange(data.paragraphs, {}));
  Replayed replayed;
  // Records count from the save that the transcript's file holds, and so do those of later saves
  // behind them. If none belongs to that save, some are missing: somebody may have put back an
  // older copy.
  bool continues = false;
  // Nothing is applied behind a damaged record. It may have held one half of a change, and the
  // other half alone would give wrong text.
  bool ended = false;
  for (RecordReader records(log); std::optional<Record> record = records.Next();) {
    const Origin& origin = record->origin;
    const bool is_ours = origin.created == created;
    if (is_ours && origin.save_id <= save_id) continues = origin.save_id == save_id;
    const bool is_due = is_ours && continues;
    ended = ended || records.met_damage() || (is_due && !ApplyRecord(*record, data, merge));
    ++(is_due && !ended ? replayed.applied : replayed.left_out);
  }
  // The save number of the last record is kept even if that save never reached the file, so that it
  // isn't used twice.
  data.paragraphs = merge.Take();
  return replayed;
}

int ChangeLog::Rebuild(TranscriptData& data) const {
  const std::lock_guard lock(mutex_);
  std::string log;
  if (!ReadWholeFile(path_, log)) return 0;
  ParagraphMerge merge({});
  int applied = 0;
  for (RecordReader records(log); std::optional<Record> record = records.Next();) {
    if (applied > 0 && record->origin.created != data.info[DocInfoKey::kDateTime]) {
      merge = ParagraphMerge({});  // those so far are another transcript's
      applied = 0;
    }
    if (ApplyRecord(*record, data, merge)) ++applied;
  }
  data.paragraphs = merge.Take();
  return applied;
}

}  // namespace quorvex
