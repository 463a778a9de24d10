#pragma once

namespace quorvex {

class CMainFrame;

/// The window of steno notes with its commands, and reading notes from a writer.
void AddNotesPart(CMainFrame& frame);

}  // namespace quorvex
