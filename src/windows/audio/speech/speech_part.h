#pragma once

namespace quorvex {

class CMainFrame;

/// Speech as a writer, and the commands for what was dictated.
void AddSpeechPart(CMainFrame& frame);

}  // namespace quorvex
