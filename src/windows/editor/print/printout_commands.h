#pragma once

namespace quorvex {

class CMainFrame;

/// "Print" and "Output to PDF" of transcripts.
void AddPrintoutCommands(CMainFrame& frame);

}  // namespace quorvex
