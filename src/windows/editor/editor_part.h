#pragma once

namespace quorvex {

class CMainFrame;

/// The windows of transcripts, and the controls of a replay.
void AddEditorPart(CMainFrame& frame);

}  // namespace quorvex
