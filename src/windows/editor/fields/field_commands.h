#pragma once

namespace quorvex {

class CMainFrame;

/// Blank field and Fill in blanks.
void AddFieldCommands(CMainFrame& frame);

}  // namespace quorvex
