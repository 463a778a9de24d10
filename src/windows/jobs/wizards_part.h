#pragma once

namespace quorvex {

class CMainFrame;

/// Backup and restore, document setup, the timekeeper and the automatic index.
void AddWizardsPart(CMainFrame& frame);

}  // namespace quorvex
