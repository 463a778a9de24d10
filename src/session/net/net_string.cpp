#include "session/net/net_string.h"

#include <algorithm>

#include "core/log.h"

namespace quorvex {

void WriteFrame(std::string& bytes, std::string_view payload) {
  if (payload.size() > kMostBytesSent) return WriteLog("string error: packet too large");
  bytes.append(std::to_string(payload.size())).append(":").append(payload).append(",");
}

bool FrameReader::Read(std::string_view bytes, std::deque<std::string>& payloads) {
  const char* fault = nullptr;  // told once: noise must not fill the log
  while (!bytes.empty()) {
    if (expects_ == Expects::kPayload) {
      const std::size_t taken = std::min(length_ - payload_.size(), bytes.size());
      payload_ += bytes.substr(0, taken);
      bytes.remove_prefix(taken);
      if (payload_.size() < length_) break;
      payloads.push_back(payload_.substr(0, payload_.find('\0')));
      payload_.clear();
      length_ = 0;
      expects_ = Expects::kComma;
      continue;
    }
    const char byte = bytes.front();
    bytes.remove_prefix(1);
    if (expects_ == Expects::kComma) {
      if (byte != ',') fault = "NetString delimiter error";
      expects_ = Expects::kLength;
    } else if (byte >= '0' && byte <= '9') {
      length_ = length_ * 10 + (byte - '0');
      if (length_ > kMostBytesRead) return false;
    } else if (byte != ':') {
      fault = "NetString length error";
    } else if (length_ > 0) {
      expects_ = Expects::kPayload;
    }
  }
  if (fault) WriteLog(fault);
  return true;
}

}  // namespace quorvex
