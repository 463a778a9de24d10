#include "windows/kit/fitted_font.h"

#include <QEvent>
#include <QWidget>
#include <algorithm>

#include "windows/kit/style.h"

namespace quorvex {
namespace {

class FittedFont : public QObject {
 public:
  explicit FittedFont(QWidget* widget) : QObject(widget) {
    // The font depends on the height, so the preferred height must not depend on the font.
    widget->setSizePolicy(widget->sizePolicy().horizontalPolicy(), QSizePolicy::Ignored);
    widget->installEventFilter(this);
  }

 protected:
  bool eventFilter(QObject* watched, QEvent* event) override {
    auto* widget = static_cast<QWidget*>(watched);
    if (event->type() == QEvent::Resize && widget->window()) Fit(*widget);
    return false;
  }

 private:
  /// At its least height the widget has the dialog's usual font. When it grows, the font grows in
  /// proportion.
  static void Fit(QWidget& widget) {
    const QFont usual = widget.window()->font();
    const int least = std::max(1, widget.minimumHeight());
    QFont font = widget.font();
    font.setPixelSize(std::max(usual.pixelSize(), usual.pixelSize() * widget.height() / least));
    widget.setFont(font);
  }
};

}  // namespace

void FitFontToHeight(QWidget* widget) { new FittedFont(widget); }

}  // namespace quorvex
