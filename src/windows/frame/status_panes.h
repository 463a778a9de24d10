#pragma once

#include <cstddef>

namespace quorvex {

/// The fields at the right of the status bar, from left to right. Document windows fill the first
/// two, the main window the others.
enum class StatusPane {
  kPlace,    ///< page, line, column and timecode of the cursor
  kScan,     ///< what the cursor stands on: "WTOPM"
  kInsert,   ///< INS or OVR
  kMulti,    ///< multi-scan
  kKeys,     ///< letterkeys
  kService,  ///< the session server is connected
  kCapsLock,
  kNumLock,
};
inline constexpr std::size_t kStatusPanes = 8;

}  // namespace quorvex
