#pragma once

namespace quorvex {

class CMainFrame;

/// Adds what keeps the figures and sound levels of the status window and the information bar up to
/// date.
void AddStatusDisplay(CMainFrame& frame);

}  // namespace quorvex
