#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace quorvex {

namespace stenoram {

std::string CountRequest();
std::string StrokesRequest(int first, int count);

enum class ReplyType : std::uint8_t { kStrokes = 3, kCount = 6 };

struct Reply {
  ReplyType type;
  bool is_intact;
  std::string data;
};

/// Takes the first whole reply out of what the line has brought, and the noise before it.
std::optional<Reply> TakeReply(std::string& bytes);

}  // namespace stenoram

}  // namespace quorvex
