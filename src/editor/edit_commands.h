#pragma once

#include <span>

#include "editor/edit_session.h"

namespace quorvex {

/// A command that needs nothing but the session. What asks in a window of its own first (Go to,
/// Speaker, files) or needs the clipboard has functions in the other headers.
struct EditCommand {
  int id;  ///< cmd::k...
  void (*run)(EditSession& edit);
  enum Needs { kNothing, kBlock, kStepToUndo, kOutput } needs = kNothing;  ///< it is grey without
  bool (*is_on)(const EditSession& edit) = nullptr;                        ///< of switches
};

/// All of them, each id once.
std::span<const EditCommand> GetEditCommands();
/// False when it isn't one of them.
bool RunEditCommand(EditSession& edit, int id);

}  // namespace quorvex
