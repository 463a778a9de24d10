#pragma once

#include <string>
#include <string_view>

#include "core/result.h"

namespace quorvex {

// zlib streams, as transcript and dictionary files hold them.

std::string DeflateBytes(std::string_view bytes, int level = 9);
/// Fails on damaged or cut data and when the result would pass `size_limit`.
Result InflateBytes(std::string_view compressed, std::size_t size_limit, std::string& bytes);
/// The first `count` bytes, or fewer when there are no more or the rest is damaged.
std::string InflateStart(std::string_view compressed, std::size_t count);

}  // namespace quorvex
