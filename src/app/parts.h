#pragma once

namespace quorvex {

class CMainFrame;

/// Lets every folder of windows add its windows, bars, commands and services, from the ground up.
/// It happens once, when the main window is built and before a user is loaded.
void AddParts(CMainFrame& frame);

}  // namespace quorvex
