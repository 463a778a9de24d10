#pragma once

#include <QString>
#include <cstddef>
#include <functional>

namespace quorvex {

/// The places at the right of the status bar, from left to right.
enum class StatusPane {
  kPlace,      ///< page, line, column and timecode of the cursor; the active window says it
  kInsert,     ///< INS or OVR
  kMulti,      ///< multi-scan
  kKeys,       ///< letterkeys, unless the active window says something else: TYP
  kInputMode,  ///< of the translation: STD, KEY and so on
  kScan,       ///< what is going on, "WTOPM"; the active window says it
  kOther,      ///< any number of panes that have no place of their own
  kService,    ///< the session server is connected
  kCapsLock,
  kNumLock,
};
inline constexpr std::size_t kStatusPanes = static_cast<std::size_t>(StatusPane::kNumLock) + 1;

/// A pane that says no more than on or off has its name, bright when it is on.
struct PaneState {
  QString text;
  bool is_on = true;
  QString tip = {};  ///< in place of the pane's own
};

struct StatusPaneSource {
  StatusPane place = StatusPane::kOther;
  QString widest;  ///< the pane is as wide as this text
  QString tip;
  std::function<PaneState()> read;  ///< after every command, and four times a second
};

/// What doesn't work at present, with name and reason; a line for each thing. Empty when all is
/// well. Asked as often as the panes.
using TroubleReport = std::function<QString()>;

}  // namespace quorvex
