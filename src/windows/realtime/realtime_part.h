#pragma once

namespace quorvex {

class CMainFrame;

/// Adds the realtime outputs, which report their trouble in the status bar, and the caption
/// preview.
void AddRealtimePart(CMainFrame& frame);

}  // namespace quorvex
