#pragma once

namespace quorvex {

class CMainFrame;

/// The information bar, the bars of a transcript's window, and the dialog that switches them.
void AddBars(CMainFrame& frame);

}  // namespace quorvex
