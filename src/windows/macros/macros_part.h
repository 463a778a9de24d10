#pragma once

namespace quorvex {

class CMainFrame;

/// Adds macros, automatic replacements, typing by strokes, and the dialogs for keys and macros.
void AddMacrosPart(CMainFrame& frame);

}  // namespace quorvex
