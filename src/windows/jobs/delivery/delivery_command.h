#pragma once

namespace quorvex {

class CMainFrame;

/// Asks which jobs are to be delivered and how, the active one first, and delivers them.
void OnDelivery(CMainFrame& frame);

}  // namespace quorvex
