#pragma once

class QWidget;

namespace quorvex {

/// From now on the text of the widget is as large as its height allows.
void FitFontToHeight(QWidget* widget);

}  // namespace quorvex
