#pragma once

namespace quorvex {

class CMainFrame;

/// Translate notes and Realtime.
void AddTranslationPart(CMainFrame& frame);

}  // namespace quorvex
