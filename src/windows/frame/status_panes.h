#pragma once

#include <QString>
#include <cstddef>
#include <functional>

namespace quorvex {

/// The panes at the right of the status bar, from left to right.
enum class StatusPane {
  kPlace,      ///< page, line, column and timecode of the cursor; set by the active window
  kInsert,     ///< INS or OVR
  kMulti,      ///< multi-scan
  kKeys,       ///< letterkeys; the active window may set something else, such as TYP
  kInputMode,  ///< the input mode of the translation: STD, KEY and so on
  kScan,       ///< letters for what the program is doing, such as "ITO"; set by the active window
  kOther,      ///< panes without a place of their own; there can be any number
  kService,    ///< whether the session server is connected
  kCapsLock,
  kNumLock,
};
inline constexpr std::size_t kStatusPanes = static_cast<std::size_t>(StatusPane::kNumLock) + 1;

/// What a pane shows. A pane for a switch shows its name, bright when it is on.
struct PaneState {
  QString text;
  bool is_on = true;
  QString tip = {};  ///< replaces the pane's own tip
};

struct StatusPaneSource {
  StatusPane place = StatusPane::kOther;
  QString widest;  ///< the longest text that the pane has to hold
  QString tip;
  std::function<PaneState()> read;  ///< called after every command and four times a second
};

/// Returns what doesn't work at present: a line for each thing with its name and the reason, or
/// nothing when all is well. Called as often as the panes are read.
using TroubleReport = std::function<QString()>;

}  // namespace quorvex
