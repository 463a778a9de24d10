#pragma once

#include <string>
#include <string_view>

#include "core/result.h"

namespace quorvex {

// Compresses bytes into a zlib stream, the form in which transcript and dictionary files hold them.

std::string DeflateBytes(std::string_view bytes, int level = 9);
/// Unpacks a zlib stream. Fails when it is damaged or cut, or when the result would pass
/// `size_limit`.
Result InflateBytes(std::string_view compressed, std::size_t size_limit, std::string& bytes);
/// Unpacks only the first `count` bytes, or fewer when there are no more or the rest is damaged.
std::string InflateStart(std::string_view compressed, std::size_t count);

}  // namespace quorvex
