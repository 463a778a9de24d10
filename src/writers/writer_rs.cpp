#include "writers/writer_rs.h"

#include <algorithm>
#include <utility>

#include "core/time/clock.h"
#include "writers/host_packets.h"

namespace quorvex {
namespace {

using std::chrono::milliseconds;

constexpr char kMark = '~';
constexpr std::size_t kRecordSize = 16;
constexpr std::size_t kLayoutAt = 1;
constexpr std::size_t kKeysAt = 2;
constexpr std::size_t kTimeAt = 8;
constexpr std::size_t kMillisecondsAt = 12;
/// After a silence of this length, nothing more of a record comes. Over the air, bytes may be late.
constexpr milliseconds kSilence{200};

std::uint8_t ByteAt(const std::string& record, std::size_t place) {
  return static_cast<std::uint8_t>(record[place]);
}

/// Whether the record has a time of day in its place. Where a byte before it was lost, it hasn't.
bool IsTimeOfDay(const std::string& record) {
  return ByteAt(record, kTimeAt) < 24 && ByteAt(record, kTimeAt + 1) < 60 &&
         ByteAt(record, kTimeAt + 2) < 60 && ByteAt(record, kTimeAt + 3) < 100;
}

}  // namespace

void CWriterRS::Open(bool resume) {
  CWriter::Open(resume);
  if (options_.mode != WriterMode::kRealtime || host_link_) return;
  SetState(State::kReady);
  MarkGap();  // the program may have died in the midst of a job
  StartReaderThread();
}

milliseconds CWriterRS::Poll() {
  if (options_.Device() != WriterDevice::kSerial) return milliseconds(500);
  if (!link_->IsAlive()) MarkGap();
  if (!HasPort()) return milliseconds(500);
  const auto now = Clock::Get().Steady();
  const std::string bytes = link_->ReadAvailable();
  if (!bytes.empty()) last_byte_ = now;
  buffer_ += bytes;
  DecodeBuffer();
  if (buffer_.empty()) return milliseconds(500);
  if (now - last_byte_ < kSilence) return kSilence;
  AddRecord(std::exchange(buffer_, {}));
  return milliseconds::zero();
}

/// Takes whole records out of the buffer. No record ends in a mark: that is the next one's, and a
/// byte has been lost.
void CWriterRS::DecodeBuffer() {
  std::size_t next = 0;
  while ((next = std::min(buffer_.find(kMark, next), buffer_.size())) + kRecordSize <=
         buffer_.size()) {
    const bool is_cut = buffer_[next + kRecordSize - 1] == kMark;
    const std::size_t size = kRecordSize - is_cut;
    AddRecord(buffer_.substr(next, size));
    next += size;
  }
  buffer_.erase(0, next);
}

/// Queues the stroke of a record. What didn't arrive of a record that was cut short counts as 0.
/// But a stroke without its time was written shortly after the one before, and without keys there
/// was none.
void CWriterRS::AddRecord(std::string record) {
  const bool has_time = record.size() >= kMillisecondsAt && IsTimeOfDay(record);
  record.resize(kRecordSize);
  StenoKeys keys;
  std::copy_n(record.begin() + kKeysAt, keys.bytes.size(), keys.bytes.begin());
  if (has_time) {
    last_time_ = {ByteAt(record, kTimeAt), ByteAt(record, kTimeAt + 1), ByteAt(record, kTimeAt + 2),
                  ByteAt(record, kTimeAt + 3)};
    std::uint32_t milliseconds = 0;
    for (std::size_t i = 0; i < 4; ++i)
      milliseconds |= ByteAt(record, kMillisecondsAt + i) << 8 * i;
    last_milliseconds_ = static_cast<std::int32_t>(milliseconds);
  } else if (keys.IsEmpty()) {
    return;
  }
  if (ByteAt(record, kLayoutAt) & kBehindHeldBack) MarkGap();
  last_time_ ? AddStroke(keys, *last_time_, last_milliseconds_) : AddStroke(keys);
}

}  // namespace quorvex
