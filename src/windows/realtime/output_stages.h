#pragma once

#include <functional>

namespace quorvex {

class CMainFrame;
class RealtimeOutputs;

/// Adds the stages that load the outputs with the user's settings, run them, save them with the
/// settings, and end them.
void AddOutputStages(CMainFrame& frame);

/// To be called before the user leaves the program: waits until the last words of closed outputs
/// could be read, at their pace. A window shows it, and the user may leave at once or not at all.
/// Whoever can't be reached isn't waited for, but the user is told what he lacks. False when the
/// program is to go on.
bool AwaitReaders(RealtimeOutputs& outputs, const std::function<bool()>& is_called_off);

/// Closes the outputs when the program ends. What has been written still goes out, as fast as each
/// line takes it.
void EndOutputs(RealtimeOutputs& outputs);

/// Switches those off again that were off alone when the program ended earlier that day.
void RecallSwitchedOff(RealtimeOutputs& outputs);

}  // namespace quorvex
