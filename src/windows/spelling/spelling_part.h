#pragma once

namespace quorvex {

class CMainFrame;

/// The speller, its dialogs, and what fields that take words can do.
void AddSpellingPart(CMainFrame& frame);

}  // namespace quorvex
