#pragma once

namespace quorvex {

class CMainFrame;

/// Adds the user settings sheet, and the dialogs that the engine's settings ask for.
void AddSettingsPart(CMainFrame& frame);

}  // namespace quorvex
