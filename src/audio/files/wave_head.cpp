#include "audio/files/wave_head.h"

#include <algorithm>
#include <fstream>

#include "core/files/paths.h"

namespace quorvex {
namespace {

constexpr int kChunkHead = 8;
constexpr int kFormatSize = 16;

std::string Read(std::ifstream& file, std::int64_t at, int count) {
  std::string bytes(count, '\0');
  file.seekg(at);
  return file.read(bytes.data(), count) ? bytes : std::string();
}

}  // namespace

std::optional<WaveHead> ReadWaveHead(const std::filesystem::path& path) {
  constexpr int kMostChunks = 1000;
  if (!IsRegularFile(path)) return {};
  std::ifstream file(path, std::ios::binary | std::ios::ate);
  const std::int64_t file_length = file.tellg();
  const std::string form = Read(file, 0, kChunkHead + 4);
  if (!form.starts_with("RIFF") || !form.ends_with("WAVE")) return {};
  const bool is_whole = std::int64_t{ReadLittleEndian(form, 4, 4)} + kChunkHead == file_length;

  std::optional<WaveFormat> format;
  std::int64_t at = std::ssize(form);
  for (int i = 0; i < kMostChunks; ++i) {
    const std::string chunk = Read(file, at, kChunkHead);
    if (chunk.empty()) break;
    const std::int64_t size = ReadLittleEndian(chunk, 4, 4);
    at += kChunkHead;
    if (chunk.starts_with("fmt ")) format = WaveFormat::FromBytes(Read(file, at, kFormatSize));
    if (chunk.starts_with("data") && format) {
      const std::int64_t length = is_whole ? std::min(size, file_length - at) : file_length - at;
      return WaveHead{*format, at, length - length % std::max(format->block, 1)};
    }
    at += size + size % 2;
  }
  return {};
}

}  // namespace quorvex
