#pragma once

namespace quorvex {

class CMainFrame;

/// Adds what is offered while the reporter writes: the pop-ups of briefs and AutoBlocks, with their
/// commands and settings.
void AddBriefsPart(CMainFrame& frame);

}  // namespace quorvex
