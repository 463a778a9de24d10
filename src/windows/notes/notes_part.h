#pragma once

namespace quorvex {

class CMainFrame;

/// Adds the window of steno notes with its commands, and the reading of notes from a writer.
void AddNotesPart(CMainFrame& frame);

}  // namespace quorvex
