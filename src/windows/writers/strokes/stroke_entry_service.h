#pragma once

namespace quorvex {

class CMainFrame;

/// Makes the stroke entry dialog the program's StrokeEntry.
void OfferStrokeEntry(CMainFrame& frame);

}  // namespace quorvex
