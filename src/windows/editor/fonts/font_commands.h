#pragma once

namespace quorvex {

class CEngView;
class CMainFrame;

/// Fonts and attributes, and the two looks behind the text: Properties and Hidden text.
void AddFontCommands(CMainFrame& frame);

void AskAndChangeFont(CEngView& view);

}  // namespace quorvex
