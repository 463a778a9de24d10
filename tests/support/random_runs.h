#pragma once

#include <cstdlib>

namespace quorvex {

/// How many random runs a test makes. `QUORVEX_RUNS` asks for more than usual.
inline unsigned CountRandomRuns(unsigned usual) {
  const char* const wanted = std::getenv("QUORVEX_RUNS");
  return wanted ? static_cast<unsigned>(std::atoi(wanted)) : usual;
}

}  // namespace quorvex
