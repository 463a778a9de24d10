#pragma once

#include <QSize>

class QWidget;

namespace quorvex {

struct DialogControl;

// How large the controls of a template are, and which of them use the room of a larger window.

bool GrowsAcross(const DialogControl& control);
bool GrowsDown(const DialogControl& control);

/// The share of their preferred width and rows that lists and memos get, in percent.
inline constexpr QSize kWholeLists{100, 100};

/// Sets the least size of a control in the widget's present font. However small `list_share` is,
/// lists keep room for a few letters and rows.
void SetLeastSize(QWidget& widget, const DialogControl& control, const QSize& list_share);

}  // namespace quorvex
