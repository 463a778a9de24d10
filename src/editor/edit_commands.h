#pragma once

#include <span>

#include "editor/edit_session.h"

namespace quorvex {

/// A command that needs nothing but the session. What asks in a window of its own first (Go to,
/// Speaker, files) or needs the clipboard has functions in the other headers.
struct EditCommand {
  int id;  ///< a constant of command_ids.h
  void (*run)(EditSession& edit);
  enum Needs { kNothing, kBlock, kStepToUndo, kOutput } needs = kNothing;  ///< grey without it
  bool (*is_on)(const EditSession& edit) = nullptr;  ///< for a switch: whether it is on
};

/// All of them, each id once.
std::span<const EditCommand> GetEditCommands();
/// Runs the command with this id. False when there is none in the list.
bool RunEditCommand(EditSession& edit, int id);

}  // namespace quorvex
