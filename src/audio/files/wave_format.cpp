#include "audio/files/wave_format.h"

#include "core/text/strings.h"

namespace quorvex {
namespace {

constexpr int kLowestRate = 1000;
constexpr int kHighestRate = 192000;

// The two telephone codecs of ITU-T G.711.
int FromMuLaw(std::uint8_t code) {
  code = static_cast<std::uint8_t>(~code);
  const int size = ((((code & 0x0F) << 3) + 0x84) << (code >> 4 & 7)) - 0x84;
  return code & 0x80 ? -size : size;
}

int FromALaw(std::uint8_t code) {
  code ^= 0x55;
  const int segment = code >> 4 & 7;
  const int step = (code & 0x0F) << 4;
  const int size = segment == 0 ? step + 8 : (step + 0x108) << (segment - 1);
  return code & 0x80 ? size : -size;
}

std::string CodecName(int codec) {
  switch (codec) {
    case WaveFormat::kPcm:
      return "PCM";
    case WaveFormat::kAdpcm:
      return "ADPCM";
    case WaveFormat::kALaw:
      return "A-law";
    case WaveFormat::kMuLaw:
      return "u-law";
    case WaveFormat::kGsm:
      return "GSM 6.10";
    case WaveFormat::kSpeex:
      return "Speex";
    default:
      return "codec " + std::to_string(codec);
  }
}

}  // namespace

WaveFormat WaveFormat::Plain(int codec, int bits, int channels, int rate) {
  const int block = channels * bits / 8;
  return {codec, channels, rate, std::int64_t{rate} * block, block, bits};
}

WaveFormat WaveFormat::FromBytes(std::string_view bytes) {
  const auto word = [&](int at) { return static_cast<int>(NumberAt(bytes, at, 2)); };
  const auto number = [&](int at) { return static_cast<std::int64_t>(NumberAt(bytes, at, 4)); };
  return {word(0), word(2), number(4), number(8), word(12), word(14)};
}

std::string WaveFormat::ToBytes() const {
  return NumberBytes(codec, 2) + NumberBytes(channels, 2) + NumberBytes(rate, 4) +
         NumberBytes(bytes_per_second, 4) + NumberBytes(block, 2) + NumberBytes(bits, 2) +
         NumberBytes(0, 2);
}

WaveFormat WaveFormat::FromSetting(std::string_view text) {
  if (text.empty()) return {};
  std::string bytes;
  for (; text.size() >= 2; text.remove_prefix(2)) bytes += static_cast<char>(HexPairToByte(text));
  return FromBytes(bytes);
}

std::string WaveFormat::ToSetting() const {
  std::string text;
  for (const char byte : ToBytes()) text += ByteToHex(static_cast<std::uint8_t>(byte));
  return text;
}

bool WaveFormat::IsPlain() const {
  const bool is_law = codec == kALaw || codec == kMuLaw;
  return (codec == kPcm ? bits == 8 || bits == 16 : is_law && bits == 8) &&
         (channels == 1 || channels == 2) && rate >= kLowestRate && rate <= kHighestRate &&
         block == channels * bits / 8;
}

WaveFormat WaveFormat::ForRecording() const {
  const int usable_rate =
      static_cast<int>(rate >= kLowestRate && rate <= kHighestRate ? rate : WaveFormat().rate);
  const int usable_channels = channels == 2 ? 2 : 1;
  if (IsPlain()) return Plain(codec, bits, channels, usable_rate);
  // A user who chose a codec wanted small files.
  return codec == kPcm ? Plain(kPcm, 16, usable_channels, usable_rate)
                       : Plain(kMuLaw, 8, usable_channels, usable_rate);
}

std::string WaveFormat::Describe() const {
  constexpr std::int64_t kHour = 3600;
  constexpr std::int64_t kMegabyte = 1 << 20;
  const char* const width = channels == 2 ? ", stereo" : channels == 1 ? ", mono" : ", ??";
  return CodecName(codec) + width + ", " + std::to_string(bytes_per_second * kHour / kMegabyte) +
         "mb/hour";
}

char WaveFormat::SilenceByte() const {
  if (codec == kPcm) return bits == 8 ? '\x80' : '\0';
  return codec == kMuLaw ? '\xFF' : '\xD5';
}

Samples WaveFormat::Decode(std::string_view bytes) const {
  Samples samples(bytes.size() / block * channels);
  const auto* const in = reinterpret_cast<const std::uint8_t*>(bytes.data());
  const auto fill = [out = samples.data(), count = samples.size()](auto sample_at) {
    for (std::size_t i = 0; i < count; ++i) out[i] = static_cast<std::int16_t>(sample_at(i));
  };
  if (codec == kMuLaw) {
    fill([in](std::size_t i) { return FromMuLaw(in[i]); });
  } else if (codec == kALaw) {
    fill([in](std::size_t i) { return FromALaw(in[i]); });
  } else if (bits == 8) {
    fill([in](std::size_t i) { return (in[i] - 128) * 256; });
  } else {
    fill([in](std::size_t i) { return in[2 * i] | in[2 * i + 1] << 8; });
  }
  return samples;
}

}  // namespace quorvex
