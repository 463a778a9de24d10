#pragma once

namespace quorvex {

class CMainFrame;

/// Special characters, times and dates, prefixes and suffixes, print commands.
void AddInsertCommands(CMainFrame& frame);

}  // namespace quorvex
