#pragma once

#include <functional>
#include <string_view>

namespace quorvex {

// An exception is a slip of one task, and no reason to end a live job. `task` names it for the user
// and the log.

/// Does what the user has asked for. False when it threw, which is logged and shown.
bool RunOrTell(std::string_view task, const std::function<void()>& action);

/// The same for what goes on by itself and may fail a hundred times a second: a task's failure is
/// told once in a while, in one box at a time, and never in the midst of the caller's work.
bool RunOrTellLater(std::string_view task, const std::function<void()>& action);
/// For a handler of its own: tells so of the exception that is being handled.
void TellLaterOfException(std::string_view task);

}  // namespace quorvex
