#pragma once

namespace quorvex {

class CMainFrame;

/// Asks which jobs to deliver and how, with the active one first in the list, and delivers them.
void OnDelivery(CMainFrame& frame);

}  // namespace quorvex
