#pragma once

namespace quorvex {

class CMainFrame;

/// Recording and playback, their commands and dialogs, and timecodes.
void AddAudioPart(CMainFrame& frame);

}  // namespace quorvex
