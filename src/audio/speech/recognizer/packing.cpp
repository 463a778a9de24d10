#include "audio/speech/recognizer/packing.h"

#include <utility>

#include "audio/files/wave_format.h"
#include "core/text/code_page.h"

namespace quorvex {

std::string PackNumber(std::int64_t number) { return NumberBytes(number, kPackedNumberSize); }

std::string PackText(const std::string& text) {
  const std::string utf8 = NarrowToUtf8(text);
  return PackNumber(std::ssize(utf8)) + utf8;
}

std::string PackUtterance(const Utterance& utterance) {
  std::string bytes = PackNumber(utterance.time) + PackNumber(std::ssize(utterance.words));
  for (const HeardWord& word : utterance.words) {
    bytes += PackText(word.text) + PackNumber(word.start) + PackNumber(word.end);
  }
  bytes += PackNumber(std::ssize(utterance.readings));
  for (const OtherReading& reading : utterance.readings) {
    bytes += PackNumber(reading.first) + PackNumber(reading.count) + PackText(reading.text);
  }
  return bytes;
}

std::int32_t Unpacker::Number() {
  const std::string_view bytes = Take(kPackedNumberSize);
  return failed_ ? 0 : static_cast<std::int32_t>(NumberAt(bytes, 0, kPackedNumberSize));
}

std::string Unpacker::Text() { return Utf8ToNarrow(Take(static_cast<std::uint32_t>(Number()))); }

std::string_view Unpacker::Take(std::size_t size) {
  failed_ |= size > bytes_.size();
  if (failed_) return {};
  return std::exchange(bytes_, bytes_.substr(size)).substr(0, size);
}

Utterance UnpackUtterance(Unpacker& from) {
  Utterance utterance{.time = from.Number(), .words = {}};
  for (int left = from.Number(); left > 0 && !from.failed(); --left) {
    utterance.words.push_back({from.Text(), from.Number(), from.Number()});
  }
  for (int left = from.Number(); left > 0 && !from.failed(); --left) {
    OtherReading reading{from.Number(), from.Number(), from.Text()};
    if (reading.count > 0) utterance.readings.push_back(std::move(reading));
  }
  return utterance;
}

}  // namespace quorvex
