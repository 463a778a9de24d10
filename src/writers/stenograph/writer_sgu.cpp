#include "writers/stenograph/writer_sgu.h"

#include <algorithm>
#include <utility>

#include "core/text/strings.h"
#include "writers/links/usb_writer_link.h"
#include "writers/machines/wire_values.h"
#include "writers/stenograph/replies.h"
#include "writers/writer_questions.h"

namespace quorvex {
namespace {

using namespace std::chrono_literals;
using namespace std::string_view_literals;
using namespace wire;

constexpr std::size_t kHeaderSize = 32;
constexpr std::size_t kFrameStep = 16;
constexpr std::size_t kCommandAt = 6;
constexpr auto kHello = "\x01"sv;
constexpr auto kOpenFile = "\x11\x00\x10"sv;
constexpr auto kCloseFile = "\x12"sv;
constexpr auto kRead = "\x13\x00\x00\x00\x00\x00"sv;

constexpr std::size_t kLongestRead = 512;
constexpr std::size_t kLiveRecordSize = 8;

constexpr auto kReplyLimit = 2500ms;
constexpr auto kOldReplyLimit = 50ms;
constexpr auto kPause = 100ms;

constexpr int kNumberedFiles = 500;
constexpr int kRamCopies = 99;

std::string FileName(int index) {
  const int n = index + 1;
  if (n > kNumberedFiles) return "FILE." + FormatTwoDigits(n - kNumberedFiles) + "R";
  return "FILE." + IntToString(n / 100) + FormatTwoDigits(n);
}

std::vector<StenoKeys> DecodeRecords(std::string_view records) {
  std::vector<StenoKeys> strokes;
  for (; records.size() >= kLiveRecordSize; records.remove_prefix(kLiveRecordSize)) {
    strokes.push_back(stenograph::DecodeKeys(records));
  }
  return strokes;
}

}  // namespace

void CWriterSGU::OpenLink() {
  const WriterDevice device = options_.Device();
  if (device == WriterDevice::kTcp || device == WriterDevice::kSession) return CWriter::OpenLink();
  UseLink(std::make_unique<UsbWriterLink>(options_.open_usb));
}

// --- Commands

/// Replies don't tell which place of the file they are from. After a silence, the missing reply may
/// still come late. So the next command, which asks for the same again, waits for a second reply:
/// otherwise the command behind it would take that one for its own.
std::string CWriterSGU::SendCommand(std::string_view command, std::string_view payload) {
  DiscardInput();
  std::string frame = "SG" + NumberBytes(sequence_, 4) + std::string(command);
  frame.resize(kHeaderSize);
  frame += payload;
  frame.resize((frame.size() + kFrameStep - 1) / kFrameStep * kFrameStep);
  if (!Send(frame)) {
    Pause(1s);
    return {};
  }
  ++sequence_;
  const bool was_reply_owed = std::exchange(is_reply_owed_, true);
  if (!Await(kReplyLimit)) return {};
  std::string reply = TakeInput();
  is_reply_owed_ = false;
  if (was_reply_owed && Await(kIdle)) reply = TakeInput();
  return reply;
}

/// A program that was killed may have left a reply in the machine. Each command would then take the
/// reply of the one before it for its own.
bool CWriterSGU::Greet() {
  DiscardUntilQuiet(kOldReplyLimit);
  return !SendCommand(kHello).empty();
}

CWriterSGU::Opening CWriterSGU::OpenFile(std::string_view name) {
  const std::string reply = SendCommand(kOpenFile, name);
  if (reply.empty()) return Opening::kNoAnswer;
  return ByteAt(reply, kCommandAt) == kOpenFile[0] ? Opening::kOpen : Opening::kRefused;
}

std::optional<std::string> CWriterSGU::Read(std::int64_t offset, std::size_t count) {
  count = std::min(count, kLongestRead);
  const std::string reply =
      SendCommand(std::string(kRead) + NumberBytes(offset, 4) + NumberBytes(count, 2));
  if (reply.size() < kHeaderSize) return std::nullopt;
  return ByteAt(reply, kCommandAt) == kRead[0] ? reply.substr(kHeaderSize, count) : std::string();
}

// --- Realtime

/// What is written while the user is asked belongs to the job, so the end of the file comes first.
/// It is looked for from where the machine stood when it was used last, if it still has that place.
bool CWriterSGU::BeginRealtime() {
  do {
    if (!OpenRealtimeFile()) return false;
    const std::int64_t known = place() ? place()->next_stroke : 0;
    GoTo(known > 0 && !ReadKept(known - 1, 1).value_or(Strokes()).empty() ? known : 0);
  } while (!SkipToEnd());
  GoToStart(Look(next_stroke_, After(0ms)), kAlwaysAsk);
  return true;
}

std::optional<CWriterSGU::Strokes> CWriterSGU::ReadKept(std::int64_t first, int count) {
  const auto records = Read(first * kLiveRecordSize, count * kLiveRecordSize);
  return records ? std::optional(DecodeRecords(*records)) : std::nullopt;
}

bool CWriterSGU::OpenRealtimeFile() {
  while (Reach()) {
    const Opening opening = OpenFile(kRealtimeName);
    if (opening == Opening::kOpen) {
      SetTrouble({});
      return is_in_touch_ = true;
    }
    if (opening == Opening::kRefused) {
      SetEmpty();
    } else if (!OfferRetry()) {
      return false;
    }
  }
  return false;
}

void CWriterSGU::Listen() {
  KeepLink();
  if (known_files_.IsOutOfTouch()) LoseTouch();
  const std::optional<int> strokes = is_in_touch_ || TakeUpAgain() ? ReadOn(true) : std::nullopt;
  if (strokes) {
    silences_ = 0;
    SetTrouble({});
  } else if (++silences_ >= kMostSilences) {
    SetTrouble(kNoAnswer);
    LoseTouch();
  }
  if (strokes.value_or(0) == 0) Pause(kPause);
}

bool CWriterSGU::TakeUpAgain() {
  const Opening opening = Greet() ? OpenFile(kRealtimeName) : Opening::kNoAnswer;
  if (opening != Opening::kOpen) {
    held_at_first_ = opening == Opening::kRefused ? std::optional(0) : std::nullopt;
    return false;
  }
  const std::optional<bool> is_same = held_at_first_ ? false : IsSameFile();
  return is_in_touch_ = is_same == false ? GoToOtherFile() : is_same.has_value();
}

// --- The files in its memory

/// The machine doesn't tell which files it has, so all that it could have are listed.
std::optional<std::vector<StoredNotes>> CWriterSGU::ListMemory() {
  std::vector<StoredNotes> files;
  for (int n = 1; n <= kNumberedFiles; ++n) files.push_back({"FILE " + IntToString(n)});
  for (int n = 1; n <= kRamCopies; ++n) files.push_back({"RAM copy FILE " + IntToString(n)});
  return files;
}

bool CWriterSGU::OpenStoredFile(std::size_t index) {
  if (index >= kNumberedFiles + kRamCopies) return false;
  Order([this, name = FileName(static_cast<int>(index))] {
    stored_name_ = name;
    next_record_ = delivered_ = 0;
    return is_file_open_ = OpenFile(name) != Opening::kNoAnswer;
  });
  return !request_failed_;
}

void CWriterSGU::ReadStoredStrokes(int first, int count) {
  Order([this, first, count] { return count < 1 || ReadMemory(first, count); });
}

bool CWriterSGU::ReadMemory(int first, int count) {
  using stenograph::kStrokeSize;
  KeepLink();
  if (!is_file_open_) is_file_open_ = Greet() && OpenFile(stored_name_) != Opening::kNoAnswer;
  if (first != delivered_) next_record_ = delivered_ = first;
  const auto records =
      is_file_open_ ? Read(next_record_ * kStrokeSize, count * kStrokeSize) : std::nullopt;
  if (!records) return false;
  for (std::size_t at = 0; at + kStrokeSize <= records->size(); at += kStrokeSize, ++next_record_) {
    const std::string record = records->substr(at, kStrokeSize);
    if (!std::ranges::all_of(record, [](std::uint8_t byte) { return byte >= 0xC0; })) continue;
    AddStroke(stenograph::DecodeKeys(record), {}, 0);
    ++delivered_;
  }
  return true;
}

void CWriterSGU::CloseNotesFile() {
  Order([this] {
    is_file_open_ = false;
    return !SendCommand(kCloseFile).empty();
  });
}

}  // namespace quorvex
