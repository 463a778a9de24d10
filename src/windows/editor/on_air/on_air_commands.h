#pragma once

namespace quorvex {

class CMainFrame;

/// Scripts and their list, the control panel of captions, and direct output.
void AddOnAirCommands(CMainFrame& frame);

}  // namespace quorvex
