#pragma once

class QWidget;

namespace quorvex {

struct DialogControl;

// How large the controls of a template are, and which of them use the room of a larger window.

bool GrowsAcross(const DialogControl& control);
bool GrowsDown(const DialogControl& control);

/// In the widget's present font.
void SetLeastSize(QWidget& widget, const DialogControl& control);

}  // namespace quorvex
