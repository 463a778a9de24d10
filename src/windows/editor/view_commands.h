#pragma once

namespace quorvex {

class CMainFrame;

/// What menus, toolbars and keys can do in a transcript window: the commands of the edit session,
/// and those that need the clipboard, a window or the screen.
void AddViewCommands(CMainFrame& frame);

}  // namespace quorvex
