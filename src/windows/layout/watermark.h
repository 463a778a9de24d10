#pragma once

#include "settings/values/print_settings.h"

class QPainter;

namespace quorvex {

/// The text behind a printed page, as often as the settings say. Drafts always have it, other
/// printouts when it is asked for. The painter counts in twips.
void PaintWatermark(QPainter& painter, const PrintSettings& settings);

}  // namespace quorvex
