#pragma once

namespace quorvex {

class CMainFrame;

/// Adds the speller, its dialogs, and what fields for words can do.
void AddSpellingPart(CMainFrame& frame);

}  // namespace quorvex
