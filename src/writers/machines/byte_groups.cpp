#include "writers/machines/byte_groups.h"

#include <utility>

#include "writers/machines/wire_values.h"

namespace quorvex {
namespace {

using namespace wire;

constexpr int kKeysOfGroup = 6;
constexpr int kLastGroup = 3;
constexpr int kNumberBarPlace = 22;  ///< behind the keys of the standard layout
constexpr std::uint8_t kEndOfStroke = 0x00;
/// What the machine means by a middle group without keys.
constexpr StenoKeys kMarkStroke = Keys(0xC0, 0, 0);

}  // namespace

void ByteGroupDecoder::Add(std::string_view bytes) {
  for (const char byte : bytes) AddStreamByte(byte);
}

void ByteGroupDecoder::AddStreamByte(std::uint8_t byte) {
  if (byte == kEndOfStroke) return FlushStroke();
  if (byte == 0x40 || byte == 0x80) {
    FlushStroke();
    return on_stroke_(kMarkStroke);
  }
  const int group = byte >> kKeysOfGroup;
  if (group <= std::exchange(group_, group)) FlushStroke();
  for (int bit = 0; bit < kKeysOfGroup; ++bit) {
    const int place = group * kKeysOfGroup + bit;
    if ((byte >> bit & 1) == 0 || place > kNumberBarPlace) continue;
    keys_.Set(place == kNumberBarPlace ? kNumberBar : kFirstKey + place);
  }
  if (group == kLastGroup) FlushStroke();
}

void ByteGroupDecoder::FlushStroke() {
  if (!keys_.IsEmpty()) on_stroke_(std::exchange(keys_, {}));
}

}  // namespace quorvex
