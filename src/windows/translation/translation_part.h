#pragma once

namespace quorvex {

class CMainFrame;

/// Adds the commands and pump steps that start, run and stop translations.
void AddTranslationPart(CMainFrame& frame);

}  // namespace quorvex
