#pragma once

namespace quorvex {

class CMainFrame;

/// The file manager and the delivery.
void AddJobsPart(CMainFrame& frame);

}  // namespace quorvex
