#pragma once

namespace quorvex {

class CMainFrame;

void AddEditToggles(CMainFrame& frame);

}  // namespace quorvex
