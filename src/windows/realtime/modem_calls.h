#pragma once

namespace quorvex {

class CMainFrame;

/// The modems in the program: "Phone numbers", dialling when an output opens, and dialling again
/// when its call is lost. To be added before the outputs' stages, which end before it does.
void AddModemCalls(CMainFrame& frame);

}  // namespace quorvex
