#pragma once

namespace quorvex {

class CMainFrame;

/// Loads the outputs with the user, pumps them, saves them with the user and ends them.
void AddOutputStages(CMainFrame& frame);

}  // namespace quorvex
