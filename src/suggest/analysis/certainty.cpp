#include "suggest/analysis/certainty.h"

#include <algorithm>

namespace quorvex {

int CertaintyScore(int use_count, std::int64_t now, std::int64_t created) {
  constexpr std::int64_t kAgeOfFuture = 100'000;
  constexpr std::int64_t kUsesGranted = 10;
  constexpr std::int64_t kPeriod = 10'000'000;  // seconds: some four months
  constexpr std::int64_t kUsesForHalf = 100;    // uses in a period that give half the certainty
  const std::int64_t age = created < now ? now - std::max<std::int64_t>(created, 0) : kAgeOfFuture;
  const std::int64_t uses = (std::max(use_count, 0) + kUsesGranted) * kPeriod / age;
  return kFullCertainty - static_cast<int>(kFullCertainty * kUsesForHalf / (uses + kUsesForHalf));
}

}  // namespace quorvex
