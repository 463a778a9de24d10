#pragma once

namespace quorvex {

class CMainFrame;

/// Adds the stages that load the outputs with the user's settings, run them, save them with the
/// settings, and end them.
void AddOutputStages(CMainFrame& frame);

}  // namespace quorvex
