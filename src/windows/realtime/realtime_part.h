#pragma once

namespace quorvex {

class CMainFrame;

/// The outputs with their trouble in the status bar, and the caption preview.
void AddRealtimePart(CMainFrame& frame);

}  // namespace quorvex
