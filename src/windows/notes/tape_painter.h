#pragma once

#include "writers/notes/note_tape.h"

class QPainter;
class QPalette;
class QRect;

namespace quorvex {

/// Draws the strokes from the tape's top one on, until the area is full, in the painter's font and
/// the user's colours. Lines begin at x = 0.
void PaintTape(QPainter& painter, const QRect& area, const NoteTape& tape,
               StrokeDictionary& dictionary, const QPalette& palette);

}  // namespace quorvex
