#pragma once

namespace quorvex {

class CMainFrame;

/// The main dictionary, the dictionary windows, and the settings that apply to all dictionaries.
void AddDictionaryPart(CMainFrame& frame);

}  // namespace quorvex
