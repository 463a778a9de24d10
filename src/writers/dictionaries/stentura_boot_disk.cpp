#include "writers/dictionaries/stentura_boot_disk.h"

#include <chrono>
#include <ctime>
#include <utility>

#include "core/files/file_prompts.h"
#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/prompts.h"
#include "core/text/chars.h"
#include "core/time/clock.h"
#include "writers/dictionaries/little_endian.h"
#include "writers/dictionaries/stentura_dix.h"

namespace quorvex {
namespace {

namespace fs = std::filesystem;
using namespace little_endian;

constexpr std::uint32_t kAreaStart = 512;  ///< the table stands before it
constexpr std::uint64_t kBlock = 256;
constexpr std::uint64_t kRoomForScriptAndTable = 6144;
constexpr std::string_view kTableName = "TABLE.TAB";

std::uint64_t RoundDown(std::uint64_t size) { return size - size % kBlock; }
std::uint64_t RoundUp(std::uint64_t size) { return RoundDown(size + kBlock - 1); }

void AppendDosDateAndTime(std::string& bytes) {
  constexpr int kYearsBeforeDos = 80;
  const std::time_t now = GetUnixTime();
  std::tm utc{};
  gmtime_r(&now, &utc);
  Append(bytes, kShort, (utc.tm_year - kYearsBeforeDos) << 9 | (utc.tm_mon + 1) << 5 | utc.tm_mday);
  Append(bytes, kShort, utc.tm_hour << 11 | utc.tm_min << 5 | utc.tm_sec / 2);
}

/// Tells the writer where in its memory the dictionary lies.
std::string MakeTable(std::uint32_t nodes_place, std::uint32_t texts_place, int entries) {
  std::string table(kShort, '\0');
  table += "MN";
  Append(table, kLong, nodes_place);
  Append(table, kLong, texts_place);
  Append(table, kLong, entries);
  AppendDosDateAndTime(table);
  table += "Personal";
  table += '\0';
  Put(table, 0, kShort, table.size());
  return table;
}

bool Succeeded(const Result& result) {
  ShowExceptionMessage("The disks for the writer are not complete. ", result);
  return static_cast<bool>(result);
}

}  // namespace

std::optional<std::uint64_t> CStenturaBootDisk::FreeSpace(const fs::path& folder) {
  std::error_code error;
  const fs::space_info space = fs::space(folder, error);
  return error ? std::nullopt : std::optional<std::uint64_t>(space.available);
}

CStenturaBootDisk::Outcome CStenturaBootDisk::Build(const fs::path& destination) {
  if (source_.empty()) return kFailed;
  SourceFile nodes{std::string(kDictionaryName) + ToUpperCase(CStenturaDix::kNodeExtension), {}};
  SourceFile texts{std::string(kDictionaryName) + ToUpperCase(CStenturaDix::kTextExtension), {}};
  std::uint64_t total = 0;
  for (SourceFile* file : {&nodes, &texts}) {
    if (!Succeeded(ReadWholeFile(StoredPath(file->name, source_), file->content))) return kFailed;
    total += file->content.size();
    if (file->content.size() > memory_size) return kFileTooLarge;
    if (total > memory_size) return kPairTooLarge;
  }
  CStenturaDix dictionary;
  if (!Succeeded(dictionary.Open(source_ / kDictionaryName))) return kFailed;

  destination_ = destination;
  disk_ = 0;
  next_place_ = kAreaStart;
  area_end_ = static_cast<std::uint32_t>(RoundUp(total));
  const bool done = WriteDisks(nodes, texts, dictionary.GetEntryCount());
  for (const fs::path& path : std::exchange(unfinished_, {})) DeleteFileForced(path);
  return done ? kDone : kFailed;
}

bool CStenturaBootDisk::WriteDisks(SourceFile& nodes, SourceFile& texts, int entries) {
  if (!StartDisk()) return false;
  script_.Show("CErasing Previous Dictionary...\n");
  script_.Erase(memory_size);
  if (!PlaceFile(nodes) || !PlaceFile(texts)) return false;
  const std::string table = MakeTable(nodes.place, texts.place, entries);
  if (!WriteToDisk(kTableName, table)) return false;
  script_.Show("CLoading TABLE.TAB...\n");
  script_.PutFile(0, static_cast<std::uint32_t>(table.size()), 0, kTableName);
  script_.Show("CRemove disk and press OK...\n");
  script_.End();
  return FinishDisk();
}

bool CStenturaBootDisk::StartDisk() {
  if (disk_ > 0) {
    script_.GoOnWith(disk_ + 1);
    if (!FinishDisk()) return false;
  }
  ++disk_;
  script_ = {};
  if (!WaitForDisk()) return false;
  // The script of an earlier set must not load half of this one.
  const fs::path old_script = StoredPath(LoadScript::FileName(disk_), destination_);
  if (!PathExists(old_script) || DeleteFileForced(old_script)) return true;
  return Succeeded(Result::Failure(PathText(old_script) + " could not be replaced."));
}

/// Asks until there is a disk to write on. One that is full, or was not changed, is as good as
/// none.
bool CStenturaBootDisk::WaitForDisk() {
  const std::string request = "Please Insert Blank Formatted Disk " + std::to_string(disk_) +
                              " into " + PathText(destination_);
  if (!has_folder || disk_ > 1) Prompts::Get().ShowText(request, Buttons::kOk);
  do {
    const std::uint64_t space = free_space(destination_).value_or(0);
    if (space < kRoomForScriptAndTable + kBlock || HoldsEarlierScript()) continue;
    free_ = space - kRoomForScriptAndTable;
    return true;
  } while (Prompts::Get().ShowText(request, Buttons::kRetryCancel) == Answer::kRetry);
  if (disk_ == 1) return false;
  return Succeeded(
      Result::Failure("Don't load them: the first one erases the writer's dictionary."));
}

bool CStenturaBootDisk::HoldsEarlierScript() const {
  for (int disk = 1; disk < disk_; ++disk) {
    if (PathExists(StoredPath(LoadScript::FileName(disk), destination_))) return true;
  }
  return false;
}

/// Writes a file to the disks. What doesn't fit goes on under the same name on the next disk.
bool CStenturaBootDisk::PlaceFile(SourceFile& file) {
  file.place = next_place_;
  std::string_view rest = file.content;
  do {
    if (free_ < kBlock && !StartDisk()) return false;
    const std::string_view piece = rest.substr(0, rest.size() < free_ ? free_ : RoundDown(free_));
    if (!WriteToDisk(file.name, piece)) return false;
    script_.Show("CLoading QUORVEX Dictionary...\n");
    script_.PutFile(next_place_, area_end_, kAreaStart, file.name);
    const bool is_whole = piece.size() == file.content.size();
    next_place_ += static_cast<std::uint32_t>(is_whole ? RoundUp(piece.size()) : piece.size());
    free_ -= piece.size();
    rest.remove_prefix(piece.size());
  } while (!rest.empty());
  return true;
}

bool CStenturaBootDisk::WriteToDisk(std::string_view name, std::string_view content) {
  const fs::path path = destination_ / name;
  if (!Succeeded(ReplaceFile(path, content))) return false;
  unfinished_.push_back(path);
  return true;
}

bool CStenturaBootDisk::FinishDisk() {
  if (!WriteToDisk(LoadScript::FileName(disk_), script_.bytes())) return false;
  unfinished_.clear();
  return true;
}

}  // namespace quorvex
