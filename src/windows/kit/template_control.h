#pragma once

#include <initializer_list>

#include "core/resources.h"

class QWidget;

namespace quorvex {

/// Makes the widget for one line of a dialog template, with all of its options except those about
/// its place.
QWidget* MakeControl(const DialogControl& control, QWidget* parent);

bool IsOneOf(ControlKind kind, std::initializer_list<ControlKind> kinds);

/// An option that is a number; `otherwise` if the control doesn't have it.
int NumberOption(const DialogControl& control, const char* key, int otherwise);

}  // namespace quorvex
