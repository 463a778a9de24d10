#pragma once

namespace quorvex {

class CMainFrame;

/// The check, the list of errors, the vocabulary analysis, and the French language module, if
/// somebody offers a LanguageModule.
void AddSpellingCommands(CMainFrame& frame);

}  // namespace quorvex
