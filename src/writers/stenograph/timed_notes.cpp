#include "writers/stenograph/timed_notes.h"

#include <utility>

#include "core/time/clock.h"
#include "writers/machines/wire_values.h"

namespace quorvex {
namespace {

using namespace wire;

constexpr std::size_t kHeaderSize = 640;
constexpr std::size_t kRecordSize = 8;
constexpr std::size_t kMapRecordSize = 12;

// Times are hundredths of a second.
constexpr int kMillisecondsOfUnit = 10;
constexpr std::int64_t kDay = kDayMs / kMillisecondsOfUnit;

struct AudioMark {
  std::int64_t time;
  std::int64_t position;
};

std::vector<AudioMark> ReadTimeMap(std::string_view map) {
  std::vector<AudioMark> marks;
  for (std::size_t at = 0; at + kMapRecordSize <= map.size(); at += kMapRecordSize) {
    marks.push_back({static_cast<std::int64_t>(NumberAt(map, at + 4, 4)),
                     static_cast<std::int64_t>(NumberAt(map, at + 8, 4))});
  }
  return marks;
}

/// The place in the recording for a time of the writer. What was written before the recorder
/// started lies at its beginning.
std::int64_t MapWriterTime(std::int64_t time, const std::vector<AudioMark>& marks) {
  constexpr std::int64_t kHalfDay = kDay / 2;
  for (auto mark = marks.rbegin(); mark != marks.rend(); ++mark) {
    if (mark->time < time) return mark->position + time - mark->time;
  }
  const bool is_past_midnight = marks.back().time - time > kHalfDay;
  return is_past_midnight ? marks.back().position + time + kDay - marks.back().time : 0;
}

StenoKeys RecordKeys(std::string_view record) {
  const unsigned b0 = ByteAt(record, 0), b1 = ByteAt(record, 1), b2 = ByteAt(record, 2);
  return Keys((b2 & 1) << 7 | (b2 & 2) << 5 | b0 >> 2, b0 << 6 | b1 >> 2, b1 << 6 | b2 >> 2);
}

}  // namespace

StenographTimedNotes::StenographTimedNotes(WriterOptions options)
    : NotesFileReader(std::move(options)) {
  stored_pattern_ = "*.SGSTN";
}

std::vector<StenographTimedNotes::Stroke> StenographTimedNotes::Decode(
    const std::filesystem::path& path, std::string_view content) {
  CopyRecording(path);
  std::vector<AudioMark> marks = ReadTimeMap(ReadCompanion(path, ".SGAPR"));
  std::vector<Stroke> strokes;
  for (std::size_t at = kHeaderSize; at + kRecordSize <= content.size(); at += kRecordSize) {
    const auto time = static_cast<std::int64_t>(NumberAt(content, at + 4, 4));
    if (marks.empty()) marks.push_back({time, 0});
    strokes.push_back(
        {RecordKeys(content.substr(at)), MsToTimeBytes(time % kDay * kMillisecondsOfUnit),
         static_cast<std::int32_t>(MapWriterTime(time, marks) * kMillisecondsOfUnit)});
  }
  return strokes;
}

}  // namespace quorvex
