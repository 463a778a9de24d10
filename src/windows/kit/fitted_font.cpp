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
    // The text follows the height, so the height must not follow the text.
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
  /// The least height is that of the dialog's own text: its share stays the same when it grows.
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
