#include "dictionary/files/dix_journal.h"

#include <algorithm>
#include <array>
#include <cerrno>
#include <charconv>
#include <chrono>
#include <fstream>
#include <unordered_set>
#include <utility>

#include "core/files/files.h"
#include "core/files/paths.h"
#include "core/log.h"
#include "core/text/strings.h"
#include "core/time/clock.h"
#include "dictionary/files/hex_text.h"

namespace quorvex {
namespace {

// The form of a line: "a" or "d" for added or deleted, the layout in two hexadecimal digits, the
// key (twelve digits for each stroke, or text in quotes), "|", and the entry's fields with 0xFF
// between them. A byte that would end a field or the line too early is written as kEscape and two
// digits.
constexpr char kEscape = '\x1B';
constexpr char kFieldEnd = '\xFF';
constexpr std::size_t kKeyStart = 3;
constexpr std::size_t kFields = 4;  ///< text, AI data, comment, times and use count
/// Enough for the last change with its times.
constexpr std::size_t kEndBytes = 200;
/// A line that stands before the first change of a step for Undo. Earlier versions pass it over.
constexpr std::string_view kStepLine = "step";

std::string Escaped(std::string_view text, std::string_view also = {}) {
  std::string escaped;
  for (const char c : text) {
    if (static_cast<unsigned char>(c) < ' ' || c == kFieldEnd || also.find(c) != also.npos) {
      escaped.append(1, kEscape).append(ByteToHex(static_cast<std::uint8_t>(c)));
    } else {
      escaped += c;
    }
  }
  return escaped;
}

std::string Unescaped(std::string_view text) {
  std::string plain;
  for (std::size_t i = 0; i < text.size(); ++i) {
    if (text[i] == kEscape && i + 2 < text.size()) {
      plain += static_cast<char>(HexPairToByte(text.substr(i + 1, 2)));
      i += 2;
    } else {
      plain += text[i];
    }
  }
  return plain;
}

bool IsHex(std::string_view text) {
  return text.find_first_not_of("0123456789ABCDEF") == text.npos && text.size() % 2 == 0;
}

template <typename... Numbers>
void ReadNumbers(std::string_view text, Numbers&... numbers) {
  const char* at = text.data();
  const auto read = [&](auto& number) {
    at = std::from_chars(at, text.data() + text.size(), number).ptr;
    if (at < text.data() + text.size()) ++at;  // skips the comma
  };
  (read(numbers), ...);
}

/// Locks the journal, after waiting for other programs, which hold it for a moment only. In a
/// folder where no lock can be made nobody can save the dictionary either, so writing without one
/// is safe.
FileLock LockForWriting(const std::filesystem::path& path) {
  return FileLock::WaitFor(path, std::chrono::milliseconds(20));
}

/// Appends whole lines. If a crash or a full disk has left an incomplete last line, that is removed
/// first. On failure the file stays as it was.
Result Append(const std::filesystem::path& path, std::uintmax_t size, std::string_view lines) {
  std::error_code error;
  if (size > 0) {
    std::ifstream file(path, std::ios::binary);
    const auto ends_at = [&](std::uintmax_t end) {
      return file.seekg(static_cast<std::streamoff>(end - 1)) && file.get() == '\n';
    };
    if (!ends_at(size)) {
      do {
        --size;
      } while (size > 0 && !ends_at(size));
      std::filesystem::resize_file(path, size, error);
      if (error) return FailureAt(path, "written", error.value());
    }
  }

  if (FileStepFails("write", path)) return FailureAt(path, "written", errno);
  std::ofstream file(path, std::ios::binary | std::ios::app);
  file << lines;
  file.close();
  if (file) return Result::Ok();
  const Result failure = FailureAt(path, "written", errno);
  std::filesystem::resize_file(path, size, error);
  return failure;
}

std::vector<DixChange> ParseLines(std::string_view text) {
  std::vector<DixChange> changes;
  int unreadable = 0;
  bool has_steps = false;  // earlier versions didn't write them
  bool begins_step = true;
  std::size_t start = 0;
  for (std::size_t end; (end = text.find('\n', start)) != text.npos; start = end + 1) {
    std::string_view line = text.substr(start, end - start);
    if (line.ends_with('\r')) line.remove_suffix(1);
    if (line == kStepLine) {
      has_steps = begins_step = true;
    } else if (auto change = ParseChange(line)) {
      change->begins_step = std::exchange(begins_step, !has_steps);
      changes.push_back(std::move(*change));
    } else {
      ++unreadable;
    }
  }
  if (unreadable > 0) {
    WriteLog("Dictionary journal: " + IntToString(unreadable) + " lines were passed over");
  }
  return changes;
}

}  // namespace

std::string FormatChange(bool added, const DixEntry& entry) {
  std::string line = added ? "a" : "d";
  line += ByteToHex(entry.GetLayout());
  line += entry.IsTextKey() ? '"' + Escaped(entry.key, "|") + '"' : BytesToHex(entry.key);
  line += '|' + Escaped(entry.text);
  line += kFieldEnd + BytesToHex(entry.AIData());
  line += kFieldEnd + Escaped(entry.Comment());
  line += kFieldEnd + IntToString(entry.created) + ',' + IntToString(entry.modified) + ',' +
          IntToString(entry.used) + ',' + IntToString(entry.use_count) + ',' +
          IntToString(GetUnixTime());
  return line;
}

std::optional<DixChange> ParseChange(std::string_view line) {
  const std::size_t key_end = line.find('|');
  if (key_end == line.npos || key_end < kKeyStart) return {};
  if ((line[0] != 'a' && line[0] != 'd') || !IsHex(line.substr(1, 2))) return {};

  const std::vector<std::string> fields = SplitString(line.substr(key_end + 1), kFieldEnd);
  const bool is_whole = fields.size() == kFields;
  if (!is_whole && fields.size() > 2) return {};
  const auto text_of = [&](std::string_view text) {
    return is_whole ? Unescaped(text) : std::string(text);
  };

  DixChange change;
  change.added = line[0] == 'a';
  DixEntry& entry = change.entry;
  entry.SetLayout(HexPairToByte(line.substr(1, 2)));
  const std::string_view key = line.substr(kKeyStart, key_end - kKeyStart);
  if (key.size() >= 2 && key.front() == '"') {
    entry.SetTextKey(true);
    entry.key = text_of(key.substr(1, key.size() - 2));
  } else {
    if (!IsHex(key)) return {};
    entry.key = HexToBytes(key);
  }
  entry.text = text_of(fields[0]);
  if (is_whole) entry.SetComment(Unescaped(fields[2]));
  if (fields.size() > 1) entry.SetAIData(HexToBytes(fields[1]));
  if (is_whole) {
    ReadNumbers(fields[3], entry.created, entry.modified, entry.used, entry.use_count, change.made);
  }
  return change;
}

DixJournal::Content DixJournal::Read() const {
  std::string text;
  if (GetVersion().size == 0) return {};
  const Result read = ReadWholeFile(path_, text);
  // When the journal has gone, another program has just saved its changes in the dictionary's file.
  // That is no failure.
  std::vector<DixChange> changes = ParseLines(text);
  Version version{text.size(), text.substr(text.size() - std::min(text.size(), kEndBytes))};
  return {std::move(changes), std::move(text), std::move(version),
          PathExists(path_) ? read : Result::Ok()};
}

void DixJournal::SetKnown(const Content& content) {
  const std::lock_guard held(mutex_);
  known_ = content.version;
  saved_ = lines_.size();
  lines_ += content.text;
  others_wrote_ = false;
}

std::vector<DixChange> DixJournal::GetOwnIfMissing(bool also_saved) {
  const std::lock_guard held(mutex_);
  const std::string_view own = std::string_view(lines_).substr(also_saved ? 0 : saved_);
  std::string text;
  if (PathExists(path_)) (void)ReadWholeFile(path_, text);
  const std::vector<std::string> lines = SplitString(text, '\n');
  const std::unordered_set<std::string_view> present(lines.begin(), lines.end());
  const bool has_all = std::ranges::all_of(SplitString(own, '\n'), [&](const std::string& line) {
    return line.empty() || present.contains(line);
  });
  return has_all ? std::vector<DixChange>() : ParseLines(own);
}

void DixJournal::BeginStep() {
  const std::lock_guard held(mutex_);
  begins_step_ = true;
}

void DixJournal::Add(bool added, const DixEntry& entry) {
  const std::lock_guard held(mutex_);
  if (std::exchange(begins_step_, false)) waiting_.append(kStepLine).append("\r\n");
  waiting_ += FormatChange(added, entry) + "\r\n";
  if (holds_ == 0) WriteWaiting();
}

void DixJournal::Hold() {
  const std::lock_guard held(mutex_);
  ++holds_;
}

void DixJournal::Release() {
  const std::lock_guard held(mutex_);
  if (--holds_ == 0) WriteWaiting();
}

Result DixJournal::CatchUp() {
  const std::lock_guard held(mutex_);
  if (waiting_.empty()) return Result::Ok();
  return written_ = AppendWaiting();
}

void DixJournal::WriteWaiting() {
  if (waiting_.empty()) return;
  const Result before = std::exchange(written_, AppendWaiting());
  if (before && !written_ && on_failure_) on_failure_();
}

Result DixJournal::AppendWaiting() {
  if (Result there = home_.Check(path_); !there) return there;
  const FileLock lock = LockForWriting(path_);
  if (Result made = CreateCompanionFile(path_, dictionary_); !made) return made;
  const Version before = GetVersion();
  others_wrote_ = others_wrote_ || before != known_;
  const Result appended = Append(path_, before.size, waiting_);
  known_ = GetVersion();
  if (appended) {
    lines_ += std::exchange(waiting_, {});
    FlushSoon();
  }
  return appended;
}

/// Has the lines flushed to the disk, in case of a power cut. Another thread does it, since it may
/// take long and definitions are made between two strokes.
void DixJournal::FlushSoon() {
  flush_due_ = true;
  if (std::exchange(flushing_, true)) return;
  flusher_ = std::async(std::launch::async, [this] {
    std::unique_lock held(mutex_);
    while (std::exchange(flush_due_, false)) {
      held.unlock();
      FlushFile(path_);
      held.lock();
    }
    flushing_ = false;
  });
}

DixJournal::State DixJournal::GetState() {
  const std::lock_guard held(mutex_);
  WriteWaiting();
  Version version = GetVersion();
  const bool all_known = !others_wrote_ && version == known_;
  return {std::move(version), all_known, ParseLines(waiting_), waiting_.size()};
}

void DixJournal::Finish(const State& saved) {
  const std::lock_guard held(mutex_);
  const FileLock lock = LockForWriting(path_);
  if (!lock || GetVersion() != saved.version) return;
  if (!DeleteFileForced(path_) && saved.version.size > 0) return;
  known_ = {};
  lines_.append(waiting_, 0, saved.waiting_bytes);
  saved_ = lines_.size();
  waiting_.erase(0, saved.waiting_bytes);
  if (waiting_.empty()) written_ = Result::Ok();
}

DixJournal::Version DixJournal::GetVersion() const {
  std::error_code error;
  const std::uintmax_t size = std::filesystem::file_size(path_, error);
  if (error || size == 0) return {};
  Version version{size, std::string(std::min<std::uintmax_t>(size, kEndBytes), '\0')};
  std::ifstream file(path_, std::ios::binary);
  file.seekg(static_cast<std::streamoff>(size - version.end.size()));
  file.read(version.end.data(), static_cast<std::streamsize>(version.end.size()));
  return version;
}

}  // namespace quorvex
