#pragma once

namespace quorvex {

class CMainFrame;

/// The dialogs for labels, tabs, by-lines and the box, as the settings pages open them.
void AddSettingsButtons(CMainFrame& frame);

}  // namespace quorvex
