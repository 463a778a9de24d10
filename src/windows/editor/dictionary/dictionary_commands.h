#pragma once

#include "translation/globals/entry_destination.h"

namespace quorvex {

class CEngChildFrame;
class CMainFrame;

/// Global, Unglobal, Apply globals, Add dictionary entry and Open dictionary of transcript windows.
void AddDictionaryCommands(CMainFrame& frame);

/// A global that needs no dialog, for the marked text or from the cursor on. False when the user
/// gave up choosing its file.
bool DefineGlobal(CEngChildFrame& window, const EntryDefinition& definition);

}  // namespace quorvex
