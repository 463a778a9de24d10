#include "writers/stenograph/replies.h"

#include <algorithm>
#include <cctype>

#include "writers/crc16.h"
#include "writers/machines/wire_values.h"

namespace quorvex::stenograph {
namespace {

constexpr char kStart = 0x01;
constexpr std::size_t kHeaderSize = 14;
constexpr std::size_t kChecksumSize = 2;

// The list of files, counted from the start of a reply's data.
constexpr std::size_t kFirstEntry = 32;
constexpr std::size_t kEntrySize = 24;
constexpr std::size_t kNameSize = 12;
constexpr std::size_t kNumberAt = 5;

std::uint16_t ShortAt(std::string_view bytes, std::size_t place) {
  return static_cast<std::uint16_t>(NumberAt(bytes, place, 2));
}

bool IsHeader(std::string_view bytes) {
  return bytes.front() == kStart && (ShortAt(bytes, 2) & 0x0FFF) >= kHeaderSize &&
         ShortAt(bytes, 12) == Crc16(bytes.substr(1, 11));
}

}  // namespace

std::optional<Reply> ReplyParser::Next() {
  // A reply begins where a whole header is right; what stands before it is noise.
  std::string_view rest = buffer_;
  while (rest.size() >= kHeaderSize && !IsHeader(rest)) rest.remove_prefix(1);
  buffer_.erase(0, buffer_.size() - rest.size());
  if (buffer_.size() < kHeaderSize) return std::nullopt;
  const std::size_t length = ShortAt(buffer_, 2) & 0x0FFF;
  if (buffer_.size() < length) return std::nullopt;

  Reply reply{.sequence = ByteAt(buffer_, 1),
              .action = ShortAt(buffer_, 4),
              .size = ShortAt(buffer_, 8),
              .intact = true};
  if (length >= kHeaderSize + kChecksumSize) {
    reply.data = buffer_.substr(kHeaderSize, length - kHeaderSize - kChecksumSize);
    reply.intact = ShortAt(buffer_, length - kChecksumSize) == Crc16(reply.data);
  }
  buffer_.erase(0, length);
  return reply;
}

std::string ListedFile::Number() const {
  const bool numbered =
      name.size() > kNumberAt && std::isdigit(static_cast<unsigned char>(name[kNumberAt]));
  return numbered ? name.substr(kNumberAt, 3) : std::string();
}

std::vector<ListedFile> ReadFileList(const Reply& reply) {
  std::vector<ListedFile> files;
  for (std::size_t entry = kFirstEntry; entry + kNumberAt < reply.data.size();
       entry += kEntrySize) {
    std::string name = reply.data.substr(entry, kNameSize);
    name.erase(std::min(name.find_last_not_of('\0') + 1, name.size()));
    // Whole blocks of 512 bytes and what stands in the last one.
    const int bytes = ShortAt(reply.data, entry + 14) + ShortAt(reply.data, entry + 16) * 512;
    files.push_back({std::move(name), bytes / static_cast<int>(kStrokeSize)});
  }
  return files;
}

StenoKeys DecodeKeys(std::string_view stroke) {
  const std::uint8_t b0 = ByteAt(stroke, 0);
  const std::uint8_t b1 = ByteAt(stroke, 1);
  const std::uint8_t b2 = ByteAt(stroke, 2);
  const std::uint8_t b3 = ByteAt(stroke, 3);
  StenoKeys keys;
  keys.bytes[0] = (b0 & 0x1F) << 2 | (b1 >> 4 & 3);
  keys.bytes[1] = b1 << 4 | (b2 >> 2 & 0x0F);
  keys.bytes[2] = b2 << 6 | (b3 & 0x3F);
  keys.bytes[3] = b0 & 0x20 ? 0x80 : 0;
  return keys;
}

std::vector<StenoKeys> DecodeStrokes(std::string_view strokes) {
  std::vector<StenoKeys> decoded;
  for (; strokes.size() >= kStrokeSize; strokes.remove_prefix(kStrokeSize)) {
    decoded.push_back(DecodeKeys(strokes));
  }
  return decoded;
}

StrokeTime DecodeTime(std::uint16_t word) {
  return {static_cast<std::uint8_t>(word >> 11), static_cast<std::uint8_t>(word >> 5 & 63),
          static_cast<std::uint8_t>((word & 31) * 60 / 32), 0};
}

}  // namespace quorvex::stenograph
