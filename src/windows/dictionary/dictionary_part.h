#pragma once

namespace quorvex {

class CMainFrame;

/// The main dictionary, the dictionary windows, and what all dictionaries take from the settings.
void AddDictionaryPart(CMainFrame& frame);

}  // namespace quorvex
