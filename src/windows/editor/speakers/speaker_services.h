#pragma once

namespace quorvex {

class CMainFrame;

/// The seating chart, and the speaker list for the translator, the settings and the folders below.
void AddSpeakerServices(CMainFrame& frame);

}  // namespace quorvex
