#include "writers/machines/stenoram_records.h"

#include <utility>

#include "writers/machines/wire_values.h"

namespace quorvex {
namespace {

using namespace wire;

// Short records only have numbers for keys that are common: for the three bytes of a whole stroke,
// for the first two bytes, and for the last two.
constexpr std::uint32_t kCommonStrokes[64] = {
    0x000000, 0x3502A8, 0x000900, 0x008800, 0x184140, 0x00E800, 0x024400, 0x0A8804,
    0x118000, 0x000EA8, 0x002200, 0x006C00, 0x004004, 0x152008, 0x034000, 0x000040,
    0x356000, 0x024000, 0x000CC0, 0x180000, 0x000C04, 0x006800, 0x018C00, 0x000208,
    0x0020C0, 0x200000, 0x058000, 0x000FFC, 0x152000, 0x150C00, 0x000800, 0x000004,
    0x3FE000, 0x142100, 0x152800, 0x350000, 0x020000, 0x000500, 0x002000, 0x2C0000,
    0x0A8800, 0x0040C2, 0x002800, 0x110000, 0x002100, 0x024004, 0x000002, 0x0040C0,
    0x100000, 0x0003FC, 0x000C08, 0x3F8000, 0x000010, 0x000008, 0x001000, 0x150000,
    0x000400, 0x000200, 0x000C00, 0x114000, 0x000154, 0x102000, 0x0002A8, 0x004000};
constexpr std::uint16_t kCommonBeginnings[32] = {
    0x0A00, 0x0980, 0x0880, 0x2800, 0x3F80, 0x1080, 0x0480, 0x3000, 0x2080, 0x1480, 0x1180,
    0x2100, 0x2A80, 0x0400, 0x1E00, 0x0580, 0x0100, 0x0A80, 0x0180, 0x1400, 0x0600, 0x0080,
    0x1800, 0x0800, 0x0500, 0x1100, 0x1500, 0x1000, 0x0200, 0x0000, 0x2000, 0x3500};
constexpr std::uint16_t kCommonEndings[32] = {
    0x0280, 0x0140, 0x0058, 0x0024, 0x00A8, 0x0150, 0x01C0, 0x0300, 0x00D0, 0x03FC, 0x0014,
    0x0208, 0x000C, 0x00C8, 0x0054, 0x0104, 0x0154, 0x00C4, 0x02A8, 0x0080, 0x0108, 0x0040,
    0x00A0, 0x0010, 0x0050, 0x0200, 0x0020, 0x00C0, 0x0004, 0x0100, 0x0008, 0x0000};

constexpr StenoKeys kTimeMarker = Keys(0x40, 0, 0);
constexpr std::size_t kLongRecord = 3;

std::size_t RecordSize(std::uint8_t first) {
  if ((first & 0x80) == 0) return kLongRecord;
  return first & 0x40 ? 2 : 1;
}

StenoKeys RecordKeys(std::string_view record) {
  const unsigned c0 = ByteAt(record, 0), c1 = ByteAt(record, 1), c2 = ByteAt(record, 2);
  if (record.size() == kLongRecord) {
    return Keys(c0 >> 1 | (c2 & 1) << 6, c1 >> 1 | (c0 & 1) << 7, c2 >> 1 | (c1 & 1) << 7);
  }
  const unsigned vowels = (c0 & 1) << 6 | ((c1 >> 1 & 0x30) | (c1 & 0x80)) >> 2;
  const unsigned keys = record.size() == 1 ? kCommonStrokes[c0 & 0x3F]
                                           : kCommonBeginnings[(c0 & 0x3F) >> 1] << 8 |
                                                 vowels << 8 | kCommonEndings[c1 & 0x1F];
  return Keys(keys >> 16, keys >> 8, keys);
}

StrokeTime RecordTime(std::string_view record) {
  const unsigned minutes = ByteAt(record, 0) << 16 | ByteAt(record, 1) << 8 | ByteAt(record, 2);
  return {static_cast<std::uint8_t>(minutes / 60 % 24), static_cast<std::uint8_t>(minutes % 60)};
}

}  // namespace

std::vector<StenoRamDecoder::Stroke> StenoRamDecoder::Decode(std::string_view bytes) {
  rest_ += bytes;
  std::vector<Stroke> strokes;
  std::string_view rest = rest_;
  while (!rest.empty() && rest.size() >= RecordSize(rest.front())) {
    const std::string_view record = rest.substr(0, RecordSize(rest.front()));
    rest.remove_prefix(record.size());
    if (std::exchange(time_follows_, false) && record.size() == kLongRecord) {
      time_ = RecordTime(record);
    } else if (const StenoKeys keys = RecordKeys(record); keys == kTimeMarker) {
      time_follows_ = true;
    } else {
      strokes.push_back({keys, time_});
    }
  }
  rest_.erase(0, rest_.size() - rest.size());
  return strokes;
}

}  // namespace quorvex
