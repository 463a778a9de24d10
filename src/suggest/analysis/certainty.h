#pragma once

#include <cstdint>

namespace quorvex {

inline constexpr int kFullCertainty = 256;

/// How far an entry can be trusted, from 0 to kFullCertainty: an entry scores high when it is new,
/// or much used for its age. Times are seconds since 1970.
int CertaintyScore(int use_count, std::int64_t now, std::int64_t created);

}  // namespace quorvex
