#pragma once

#include <QSize>

#include "settings/values/print_settings.h"

class QPainter;

namespace quorvex {

/// The text behind a printed page, as often as the settings say. Drafts always have it, other
/// printouts when it is asked for. A text that is too long for the paper gets smaller. Painter and
/// paper count in twips.
void PaintWatermark(QPainter& painter, const PrintSettings& settings, QSize paper);

}  // namespace quorvex
