#pragma once

namespace quorvex {

class CMainFrame;

/// The caption preview.
void AddRealtimePart(CMainFrame& frame);

}  // namespace quorvex
