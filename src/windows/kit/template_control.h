#pragma once

#include <initializer_list>

#include "core/resources.h"

class QWidget;

namespace quorvex {

/// The widget of one line of a dialog template, with everything its options say but its place.
QWidget* MakeControl(const DialogControl& control, QWidget* parent);

bool IsOneOf(ControlKind kind, std::initializer_list<ControlKind> kinds);

/// An option that is a number, or `otherwise`.
int NumberOption(const DialogControl& control, const char* key, int otherwise);

}  // namespace quorvex
