#pragma once

namespace quorvex {

class CMainFrame;

/// Find, the scans that ask, and markers.
void AddSearchCommands(CMainFrame& frame);

}  // namespace quorvex
