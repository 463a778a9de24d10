#pragma once

#include <cstddef>
#include <deque>
#include <string>
#include <string_view>

namespace quorvex {

// The service's frames hold the payload's length, a colon, the payload and a comma: "5:hello,".

inline constexpr std::size_t kMostBytesSent = 99'999;
inline constexpr std::size_t kMostBytesRead = 65'536;

/// Adds the frame of a payload. One that is too large is left out.
void WriteFrame(std::string& bytes, std::string_view payload);

/// Cuts what arrives, in pieces of any size, into payloads.
class FrameReader {
 public:
  /// False when a frame is too large. Reading can't go on then: nobody can tell where the next
  /// begins.
  bool Read(std::string_view bytes, std::deque<std::string>& payloads);

 private:
  enum class Expects { kLength, kPayload, kComma };

  Expects expects_ = Expects::kLength;
  std::size_t length_ = 0;
  std::string payload_;
};

}  // namespace quorvex
