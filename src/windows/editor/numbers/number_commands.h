#pragma once

namespace quorvex {

class CMainFrame;

/// Convert numbers, and the vocabulary behind it.
void AddNumberCommands(CMainFrame& frame);

}  // namespace quorvex
