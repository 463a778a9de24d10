#include "audio/files/wave_head.h"

#include <algorithm>
#include <fstream>

#include "core/files/paths.h"

namespace quorvex {
namespace {

constexpr int kChunkHead = 8;
constexpr std::int64_t kSmallestFormat = 14;
constexpr std::int64_t kLargestFormat = 4096;

std::string Read(std::ifstream& file, std::int64_t at, int count) {
  std::string bytes(count, '\0');
  file.seekg(at);
  return file.read(bytes.data(), count) ? bytes : std::string();
}

}  // namespace

std::string WaveHead::MakeFor(std::int64_t bytes) const {
  const auto chunk = [](std::string_view name, std::string content) {
    std::string made = std::string(name) + NumberBytes(content.size(), 4) + content;
    if (content.size() % 2 != 0) made += '\0';
    return made;
  };
  std::string chunks = "WAVE" + chunk("fmt ", description);
  if (format.codec != WaveFormat::kPcm && format.bytes_per_second != 0) {
    chunks += chunk("fact", NumberBytes(bytes * format.rate / format.bytes_per_second, 4));
  }
  chunks += "data" + NumberBytes(bytes, 4);
  return "RIFF" + NumberBytes(chunks.size() + bytes + bytes % 2, 4) + chunks;
}

std::optional<WaveHead> ReadWaveHead(const std::filesystem::path& path) {
  constexpr int kMostChunks = 1000;
  if (!IsRegularFile(path)) return {};
  std::ifstream file(path, std::ios::binary | std::ios::ate);
  const std::int64_t file_length = file.tellg();
  const std::string form = Read(file, 0, kChunkHead + 4);
  if (!form.starts_with("RIFF") || !form.ends_with("WAVE")) return {};
  const bool is_whole = static_cast<std::int64_t>(NumberAt(form, 4, 4)) + kChunkHead == file_length;

  std::string description;
  std::int64_t at = std::ssize(form);
  for (int i = 0; i < kMostChunks; ++i) {
    const std::string chunk = Read(file, at, kChunkHead);
    if (chunk.empty()) break;
    const std::int64_t size = NumberAt(chunk, 4, 4);
    at += kChunkHead;
    if (chunk.starts_with("fmt ") && size >= kSmallestFormat && size <= kLargestFormat) {
      description = Read(file, at, static_cast<int>(size));
    }
    if (chunk.starts_with("data") && !description.empty()) {
      const WaveFormat format = WaveFormat::FromBytes(description);
      const std::int64_t length = is_whole ? std::min(size, file_length - at) : file_length - at;
      return WaveHead{format, description, at, length - length % std::max(format.block, 1)};
    }
    at += size + size % 2;
  }
  return {};
}

}  // namespace quorvex
