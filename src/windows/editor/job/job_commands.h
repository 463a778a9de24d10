#pragma once

namespace quorvex {

class CMainFrame;

/// Job variables, and the choice of a job's dictionaries for the folders below.
void AddJobCommands(CMainFrame& frame);

}  // namespace quorvex
