#pragma once

namespace quorvex {

class CMainFrame;

/// Starts, drives and stops translations.
void AddTranslationPart(CMainFrame& frame);

}  // namespace quorvex
