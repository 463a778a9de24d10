#pragma once

#include <algorithm>
#include <cstdlib>
#include <iterator>
#include <ranges>
#include <vector>

namespace quorvex {

/// How many random runs a test makes. `QUORVEX_RUNS` asks for more than usual.
inline unsigned CountRandomRuns(unsigned usual) {
  const char* const wanted = std::getenv("QUORVEX_RUNS");
  return wanted ? static_cast<unsigned>(std::atoi(wanted)) : usual;
}

/// The seeds of these runs. `QUORVEX_FIRST_ROUND` is the first one.
inline std::ranges::iota_view<unsigned, unsigned> RandomSeeds(unsigned usual,
                                                              unsigned usual_first = 0) {
  const char* const wanted = std::getenv("QUORVEX_FIRST_ROUND");
  const unsigned first = wanted ? static_cast<unsigned>(std::atoi(wanted)) : usual_first;
  return {first, first + CountRandomRuns(usual)};
}

/// Seeds that have shown a fault, and behind them those of the random runs.
inline std::vector<unsigned> KnownAndRandomSeeds(std::vector<unsigned> known, unsigned usual,
                                                 unsigned usual_first = 0) {
  std::ranges::copy(RandomSeeds(usual, usual_first), std::back_inserter(known));
  return known;
}

}  // namespace quorvex
