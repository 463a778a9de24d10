#pragma once

namespace quorvex {

class CEngView;
class CMainFrame;

/// Adds the commands for fonts and attributes, and two that show what lies behind the text:
/// Properties and Hidden text.
void AddFontCommands(CMainFrame& frame);

void AskAndChangeFont(CEngView& view);

}  // namespace quorvex
