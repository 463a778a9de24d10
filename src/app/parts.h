#pragma once

namespace quorvex {

class CMainFrame;

/// Lets every folder of windows add its windows, bars, commands, stages and services. Stages start
/// and pump steps run in the order of this list. It happens once, when the main window is built and
/// before a user is loaded.
void AddParts(CMainFrame& frame);

}  // namespace quorvex
