#pragma once

class QWidget;

namespace quorvex {

/// Makes the text of the widget as large as its height allows, from now on.
void FitFontToHeight(QWidget* widget);

}  // namespace quorvex
