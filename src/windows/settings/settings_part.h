#pragma once

namespace quorvex {

class CMainFrame;

/// The user settings sheet, and the dialogs that the settings themselves ask for.
void AddSettingsPart(CMainFrame& frame);

}  // namespace quorvex
