#pragma once

namespace quorvex {

class CMainFrame;

/// Adds the connection to the session server, shared transcripts, and the sessions of outputs and
/// writers.
void AddSessionPart(CMainFrame& frame);

}  // namespace quorvex
