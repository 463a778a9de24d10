#include "writers/machines/passport_notes.h"

#include <algorithm>
#include <charconv>
#include <limits>
#include <utility>

#include "core/text/strings.h"
#include "core/time/clock.h"
#include "writers/machines/passport_keys.h"
#include "writers/machines/wire_values.h"

namespace quorvex {
namespace {

using namespace wire;

constexpr std::size_t kRecordSize = 24;
constexpr std::size_t kTimeAt = 16;
constexpr std::uint64_t kTicksOfMillisecond = 10'000;
constexpr std::uint64_t kStopBit = std::uint64_t{1} << 63;

// The recorder is meant to write 1.625 bytes a millisecond; rates count in 100,000ths of that unit.
constexpr std::int64_t kRateScale = 100'000;
constexpr std::int64_t kNominalRate = 162'500;

/// The lines of the file, in which all that matters is ASCII.
std::vector<std::string> NarrowLines(std::string_view wide) {
  std::string text;
  for (std::size_t at = 0; at + 1 < wide.size(); at += 2) {
    if (NumberAt(wide, at, 2) < 0x80 && wide[at] != '\r') text += wide[at];
  }
  return SplitString(text, '\n');
}

/// Reads a number. Those with their top bit set are written with a sign or without.
std::uint64_t ReadNumber(std::string_view line) {
  const bool is_negative = line.starts_with('-');
  std::uint64_t number = 0;
  std::from_chars(line.data() + is_negative, line.data() + line.size(), number);
  return is_negative ? -number : number;
}

}  // namespace

PassportAudioLog::PassportAudioLog(std::string_view text) {
  std::string section;
  for (const std::string& whole_line : NarrowLines(text)) {
    const std::string line = TrimBlanks(whole_line);
    if (line.empty()) continue;
    const std::uint64_t value = ReadNumber(line);
    if (line.starts_with('[')) {
      section = line;
    } else if (section == "[wavlog]") {
      entries_.push_back({static_cast<std::int64_t>(value & ~kStopBit), (value & kStopBit) != 0});
    } else if (section == "[wavsize]" && value != 0) {
      audio_size_ = static_cast<std::uint32_t>(value);
    }
  }
}

std::int64_t PassportAudioLog::RecordedBefore(std::int64_t moment) const {
  constexpr std::int64_t kLongest = std::numeric_limits<std::int32_t>::max();
  std::int64_t recorded = 0;
  std::optional<std::int64_t> started;
  const auto count_until = [&](std::int64_t end) {
    if (started) recorded += std::clamp<std::int64_t>(end - *started, 0, kLongest - recorded);
  };
  for (const Entry& entry : entries_) {
    if (entry.moment >= moment) continue;
    if (entry.is_stop) count_until(entry.moment);
    started = entry.is_stop ? std::nullopt : std::optional(entry.moment);
  }
  count_until(moment);
  return recorded;
}

std::int64_t PassportAudioLog::GetAudioPosition(std::int64_t moment) {
  if (entries_.empty()) entries_.push_back({moment, false});
  const auto last_stop = std::find_if(entries_.rbegin(), entries_.rend(),
                                      [](const Entry& entry) { return entry.is_stop; });
  const std::int64_t whole = last_stop == entries_.rend() ? 0 : RecordedBefore(last_stop->moment);
  const std::int64_t rate =
      whole == 0 || audio_size_ == 0 ? kNominalRate : audio_size_ * kRateScale / whole;
  constexpr double kLatest = std::numeric_limits<std::int32_t>::max();
  return static_cast<std::int64_t>(
      std::min(static_cast<double>(rate) * RecordedBefore(moment) / kNominalRate, kLatest));
}

PassportStoredNotes::PassportStoredNotes(WriterOptions options)
    : NotesFileReader(std::move(options)) {
  stored_pattern_ = "*.pnt";
}

std::vector<PassportStoredNotes::Stroke> PassportStoredNotes::Decode(
    const std::filesystem::path& path, std::string_view content) {
  if (read_shadows_) CopyShadows(path);
  CopyRecording(path);
  PassportAudioLog audio(ReadCompanion(path, ".pnf"));
  std::vector<Stroke> strokes;
  for (std::size_t at = 0; at < content.size(); at += kRecordSize) {
    const std::string_view record = content.substr(at, kRecordSize);
    StenoKeys keys;
    for (std::size_t key = 0; key < kPassportLetters.size(); ++key) {
      const int depth = ByteAt(record, key / 2) >> (key % 2 == 0 ? 4 : 0) & 0x0F;
      if (depth >= kPassportKeyDown) PressPassportKey(key, options_, keys);
    }
    if (record.size() < kRecordSize && !strokes.empty()) {
      // The file was cut before the stroke's time.
      strokes.push_back({keys, strokes.back().time, strokes.back().milliseconds});
      break;
    }
    const std::int64_t moment = NumberAt(record, kTimeAt, 8) / kTicksOfMillisecond;
    strokes.push_back({keys, MsToTimeBytes(moment % kDayMs),
                       static_cast<std::int32_t>(audio.GetAudioPosition(moment))});
  }
  return strokes;
}

}  // namespace quorvex
