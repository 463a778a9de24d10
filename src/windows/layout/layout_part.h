#pragma once

namespace quorvex {

class CMainFrame;

/// Create ASCII.
void AddLayoutPart(CMainFrame& frame);

}  // namespace quorvex
