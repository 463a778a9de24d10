#pragma once

namespace quorvex {

class CMainFrame;

/// Offers the stroke entry dialog as the service StrokeEntry.
void OfferStrokeEntry(CMainFrame& frame);

}  // namespace quorvex
