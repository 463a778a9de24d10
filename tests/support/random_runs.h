#pragma once

#include <cstdlib>
#include <ranges>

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

}  // namespace quorvex
