#pragma once

#include <QString>
#include <functional>

#include "windows/editor/eng_child_frame.h"
#include "windows/editor/eng_view.h"
#include "windows/frame/window_commands.h"

namespace quorvex {

/// Adds commands to all transcript windows, from this folder or any above it. They get the view
/// that has the keyboard.
///
///   EditorCommands editor(frame);
///   editor.OnEdit(cmd::kPlay, PlayFromCursor);
///   editor.OnView(cmd::kWriteBlock, AskAndWriteBlock).WhyNot(WhyNoBlock);
///
/// What needs nothing but src/editor is a line in the table of editor/edit_commands.cpp instead.
class EditorCommands : public WindowCommands<CEngChildFrame> {
 public:
  explicit EditorCommands(CMainFrame& frame) : WindowCommands(frame, DocumentKind::kTranscript) {}

  Added OnEdit(int id, std::function<void(EditSession&)> run);
  /// Adds a command that needs the view, as the parent of a dialog or for its place on the screen.
  Added OnView(int id, std::function<void(CEngView&)> run);
};

QString WhyNoBlock(CEngChildFrame& window);

}  // namespace quorvex
