#pragma once

#include <QColor>
#include <QProxyStyle>

namespace quorvex {

/// `a` with so much of `b` in it, from 0 to 1.
QColor Blend(const QColor& a, const QColor& b, double share);

/// A property of a button that is never filled, though Enter presses it while it has the keyboard.
inline constexpr char kAside[] = "aside";

/// Flat surfaces with thin lines; the accent shows where the keyboard is and what Enter does. Sizes
/// follow the text of each widget.
class CalmStyle : public QProxyStyle {
 public:
  CalmStyle();

  void drawPrimitive(PrimitiveElement element, const QStyleOption* option, QPainter* painter,
                     const QWidget* widget) const override;
  void drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                   const QWidget* widget) const override;
  void drawComplexControl(ComplexControl control, const QStyleOptionComplex* option,
                          QPainter* painter, const QWidget* widget) const override;
  int pixelMetric(PixelMetric metric, const QStyleOption* option,
                  const QWidget* widget) const override;
  QRect subElementRect(SubElement element, const QStyleOption* option,
                       const QWidget* widget) const override;
  QSize sizeFromContents(ContentsType type, const QStyleOption* option, const QSize& size,
                         const QWidget* widget) const override;
  int styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                QStyleHintReturn* answer) const override;
};

}  // namespace quorvex
