#pragma once

namespace quorvex {

class CMainFrame;

/// Adds the wizards: backup and restore, document setup, the timekeeper and the automatic index.
void AddWizardsPart(CMainFrame& frame);

}  // namespace quorvex
