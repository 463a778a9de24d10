#pragma once

#include "translation/globals/entry_destination.h"

namespace quorvex {

class CEngChildFrame;
class CMainFrame;

/// Adds the commands Global, Unglobal, Apply globals, Add dictionary entry and Open dictionary of
/// transcript windows.
void AddDictionaryCommands(CMainFrame& frame);

/// Makes a global without a dialog, for the marked text or from the cursor on. False when the user
/// was asked for a dictionary and chose none.
bool DefineGlobal(CEngChildFrame& window, const EntryDefinition& definition);

}  // namespace quorvex
