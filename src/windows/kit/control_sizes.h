#pragma once

#include <QSize>

class QWidget;

namespace quorvex {

struct DialogControl;

// How large the controls of a template are, and which of them use the room of a larger window.

bool GrowsAcross(const DialogControl& control);
bool GrowsDown(const DialogControl& control);

/// How much of their width and rows lists and memos get, in percent.
inline constexpr QSize kWholeLists{100, 100};

/// In the widget's present font. However small their share, lists keep a few letters and rows.
void SetLeastSize(QWidget& widget, const DialogControl& control, const QSize& list_share);

}  // namespace quorvex
