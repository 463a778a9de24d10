#pragma once

namespace quorvex {

class CMainFrame;

/// Adds "Phone numbers", dialling when an output is opened, and redialling when its call is lost.
/// Must be added before the stages of the outputs, which are then ended before this part is.
void AddModemCalls(CMainFrame& frame);

}  // namespace quorvex
