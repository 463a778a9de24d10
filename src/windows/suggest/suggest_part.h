#pragma once

namespace quorvex {

class CMainFrame;

/// Adds the list of suggestions, choosing in conflicts, and help with new entries.
void AddSuggestPart(CMainFrame& frame);

}  // namespace quorvex
