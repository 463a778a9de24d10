#include <QFile>
#include <QGuiApplication>
#include <QIconEngine>
#include <QPainter>
#include <QPalette>
#include <QPixmap>
#include <QSvgRenderer>

#include "core/resources.h"
#include "windows/kit/style.h"

namespace quorvex {
namespace {

// The two colours in the drawings, which are replaced by those of the palette.
constexpr char kInk[] = "#454b57";
constexpr char kAccent[] = "#1c7c8c";

/// An icon that is drawn at any size, in the colours that the palette has at that moment.
class DrawnIcon : public QIconEngine {
 public:
  explicit DrawnIcon(QByteArray drawing) : drawing_(std::move(drawing)) {}

  void paint(QPainter* painter, const QRect& rect, QIcon::Mode mode, QIcon::State) override {
    const QPalette palette = QGuiApplication::palette();
    const bool is_selected = mode == QIcon::Selected;
    const QColor ink =
        palette.color(is_selected ? QPalette::HighlightedText : QPalette::WindowText);
    QByteArray drawing = drawing_;
    drawing.replace(kInk, ink.name().toLatin1());
    drawing.replace(kAccent, (is_selected ? ink : AccentColor(palette)).name().toLatin1());
    if (mode == QIcon::Disabled) painter->setOpacity(painter->opacity() * 0.35);
    QSvgRenderer(drawing).render(painter, rect);
  }

  QPixmap pixmap(const QSize& size, QIcon::Mode mode, QIcon::State state) override {
    QPixmap pixmap(size);
    pixmap.fill(Qt::transparent);
    QPainter painter(&pixmap);
    paint(&painter, QRect(QPoint(), size), mode, state);
    return pixmap;
  }

  QIconEngine* clone() const override { return new DrawnIcon(drawing_); }

 private:
  QByteArray drawing_;
};

}  // namespace

QIcon StyleIcon(std::string_view name) {
  QFile file(":/icons/" + QString::fromUtf8(name.data(), static_cast<qsizetype>(name.size())) +
             ".svg");
  if (name.empty() || !file.open(QIODevice::ReadOnly)) return {};
  return QIcon(new DrawnIcon(file.readAll()));
}

QIcon CommandIcon(int command) {
  const CommandInfo* info = FindCommand(command);
  return info ? StyleIcon(info->icon) : QIcon();
}

}  // namespace quorvex
