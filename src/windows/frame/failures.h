#pragma once

#include <functional>
#include <string_view>

namespace quorvex {

// Exceptions are kept from ending the program: a mistake in one task is no reason to end a live
// job. `task` names the task for the user and the log.

/// Runs something that the user has asked for. If it throws, the failure is logged and shown, and
/// it returns false.
bool RunOrTell(std::string_view task, const std::function<void()>& action);

/// As RunOrTell, for tasks that run by themselves and may fail a hundred times a second. Failures
/// are shown later and not in the midst of the caller's work, only one box at a time, and the same
/// task is reported only once in a while.
bool RunOrTellLater(std::string_view task, const std::function<void()>& action);
/// Reports the exception that is being handled in the same way. For code that has a catch block of
/// its own.
void TellLaterOfException(std::string_view task);

}  // namespace quorvex
