#include "core/files/compression.h"

#include <algorithm>
#include <new>

#include <zlib.h>

namespace quorvex {
namespace {

Bytef* Bytes(const char* text) { return reinterpret_cast<Bytef*>(const_cast<char*>(text)); }

/// Unpacks up to `limit` bytes. True when the stream ended there without damage.
bool Inflate(std::string_view compressed, std::size_t limit, std::string& bytes) {
  constexpr std::size_t kPiece = 1 << 30;  // zlib counts in 32 bits
  bytes.clear();
  z_stream stream{};
  if (inflateInit(&stream) != Z_OK) throw std::bad_alloc();
  int result = Z_OK;
  while (result == Z_OK) {
    if (stream.avail_in == 0) {
      stream.next_in = Bytes(compressed.data());
      stream.avail_in = std::min(compressed.size(), kPiece);
      compressed.remove_prefix(stream.avail_in);
    }
    const std::size_t done = bytes.size();
    // The byte beyond the limit shows whether the stream goes on there.
    const std::size_t room = std::min(std::max<std::size_t>(done, 1 << 16), limit - done + 1);
    bytes.resize(done + std::min(room, kPiece));
    stream.next_out = Bytes(bytes.data() + done);
    stream.avail_out = bytes.size() - done;
    result = inflate(&stream, Z_NO_FLUSH);
    bytes.resize(bytes.size() - stream.avail_out);
    if (bytes.size() > limit) break;
  }
  inflateEnd(&stream);
  const bool fits = bytes.size() <= limit;
  if (!fits) bytes.resize(limit);
  return result == Z_STREAM_END && fits;
}

}  // namespace

std::string DeflateBytes(std::string_view bytes, int level) {
  uLongf size = compressBound(bytes.size());
  std::string compressed(size, '\0');
  if (compress2(Bytes(compressed.data()), &size, Bytes(bytes.data()), bytes.size(), level) !=
      Z_OK) {
    throw std::bad_alloc();  // deflateBound has given enough room, so only memory can have run out
  }
  compressed.resize(size);
  return compressed;
}

Result InflateBytes(std::string_view compressed, std::size_t size_limit, std::string& bytes) {
  if (Inflate(compressed, size_limit, bytes)) return Result::Ok();
  bytes.clear();
  return Result::Failure("The compressed data is damaged.");
}

std::string InflateStart(std::string_view compressed, std::size_t count) {
  std::string bytes;
  Inflate(compressed, count, bytes);
  return bytes;
}

}  // namespace quorvex
