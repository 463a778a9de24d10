#pragma once

#include <QSize>

#include "settings/values/print_settings.h"

class QPainter;

namespace quorvex {

/// Draws the watermark behind a printed page, as often as the settings say. Drafts always have one,
/// other printouts if the user wants it. A text that is too long for the paper is made smaller.
/// `painter` and `paper` are in twips.
void PaintWatermark(QPainter& painter, const PrintSettings& settings, QSize paper);

}  // namespace quorvex
