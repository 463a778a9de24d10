#pragma once

namespace quorvex {

class CMainFrame;

/// The speller.
void AddSpellingPart(CMainFrame& frame);

}  // namespace quorvex
