#include "writers/stenograph/requests.h"

#include <array>

#include "core/files/bytes.h"
#include "writers/crc16.h"
#include "writers/stenograph/replies.h"

namespace quorvex::stenograph {
namespace {

constexpr std::uint16_t kDrive = 'A';
constexpr int kStrokesInBlock = 128;

struct Numbers {
  std::uint16_t p1 = 0;
  std::uint16_t p2 = 0;
  std::uint16_t p3 = 0;
  std::uint16_t p4 = 0;
  std::uint16_t p5 = 0;
};

/// Everything up to the header's checksum.
std::string Header(std::uint8_t sequence, std::uint16_t action, const Numbers& numbers,
                   std::size_t length) {
  std::string packet{'\x01', static_cast<char>(sequence)};
  for (const std::uint16_t number : {static_cast<std::uint16_t>(length), action, numbers.p1,
                                     numbers.p2, numbers.p3, numbers.p4, numbers.p5}) {
    packet += NumberBytes(number, 2);
  }
  return packet;
}

std::string Request(std::uint8_t sequence, std::uint16_t action, const Numbers& numbers = {},
                    std::string_view text = {}) {
  std::string packet = Header(sequence, action, numbers, text.empty() ? 18 : 20 + text.size());
  packet += NumberBytes(Crc16(std::string_view(packet).substr(1)), 2);
  if (text.empty()) return packet;
  packet += text;
  packet += NumberBytes(Crc16(text), 2);
  return packet;
}

}  // namespace

std::string WakeUp() { return Header(0, 0x0014, {}, 18) + "\x22\x22"; }

std::string ListFiles(int first, bool realtime) {
  return Request(kListSequence, 0x0018,
                 {.p1 = kDrive, .p2 = realtime, .p3 = static_cast<std::uint8_t>(first)}, "*");
}

std::string OpenFile(std::string_view name) {
  return Request(kOpenSequence, 0x000A, {.p1 = kDrive}, name);
}

std::string ReadStrokes(std::uint8_t sequence, int first, int count) {
  return Request(sequence, 0x000B,
                 {.p1 = 1,
                  .p3 = static_cast<std::uint16_t>(count),
                  .p4 = static_cast<std::uint16_t>(first / kStrokesInBlock),
                  .p5 = static_cast<std::uint16_t>(first % kStrokesInBlock * kStrokeSize)});
}

std::string CloseFile() { return Request(kCloseSequence, 0x0002, {.p1 = 1}); }
std::string EndRealtime() { return Request(2, 0x0019); }
std::string EndReading() { return Request(0, 0x0015, {.p1 = 1}); }

}  // namespace quorvex::stenograph
