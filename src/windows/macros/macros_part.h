#pragma once

namespace quorvex {

class CMainFrame;

/// Macros, automatic replacements, typing by strokes, and the dialogs of keys and macros.
void AddMacrosPart(CMainFrame& frame);

}  // namespace quorvex
