#pragma once

namespace quorvex {

class CMainFrame;
class RealtimeOutputs;

/// Adds the stages that load the outputs with the user's settings, run them, save them with the
/// settings, and end them.
void AddOutputStages(CMainFrame& frame);

/// Waits until the last captions of closed outputs could be read and are cleared. To be called
/// before the program ends. Gives up receivers that don't answer, and words that come so slowly
/// that nobody would wait for them: these then go out at once.
void AwaitReaders(RealtimeOutputs& outputs);

}  // namespace quorvex
