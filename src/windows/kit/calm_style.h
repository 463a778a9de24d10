#pragma once

#include <QColor>
#include <QProxyStyle>

namespace quorvex {

/// The colour `a` mixed with `b`, whose share is from 0 to 1.
QColor Blend(const QColor& a, const QColor& b, double share);

/// The name of a widget property. It marks buttons that are never filled with the accent colour,
/// even though Enter presses them while they have the keyboard.
inline constexpr char kAside[] = "aside";

/// The style of all widgets: flat surfaces with thin lines. The accent colour shows which widget
/// has the keyboard and which button Enter presses. Sizes follow the text of each widget.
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
