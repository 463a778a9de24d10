#pragma once

namespace quorvex {

class CMainFrame;

/// Speaker, Paragraph, New paragraph, the label's menu and Index item.
void AddParagraphCommands(CMainFrame& frame);

}  // namespace quorvex
