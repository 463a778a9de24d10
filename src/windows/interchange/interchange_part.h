#pragma once

namespace quorvex {

class CMainFrame;

/// Import and export of transcripts and dictionaries, and the job report.
void AddInterchangePart(CMainFrame& frame);

}  // namespace quorvex
