#include "windows/kit/calm_style.h"

#include <QAbstractButton>
#include <QComboBox>
#include <QGroupBox>
#include <QPainter>
#include <QPainterPath>
#include <QStyleOption>
#include <QWidget>
#include <algorithm>

#include "windows/kit/style.h"

namespace quorvex {
namespace {

constexpr double kRadius = 4;

/// The colours with which the parts of a widget are painted.
struct Colors {
  explicit Colors(const QStyleOption& option)
      : accent(AccentColor(option.palette)),
        base(option.palette.color(QPalette::Base)),
        surface(Blend(option.palette.color(QPalette::Button), base, 0.5)),
        text(option.palette.color(QPalette::ButtonText)),
        line(Blend(base, text, option.state & QStyle::State_Enabled ? 0.48 : 0.18)) {}

  QColor accent;
  QColor base;
  QColor surface;
  QColor text;
  QColor line;
};

bool Has(const QStyleOption& option, QStyle::StateFlag flag) { return option.state & flag; }

void DrawBox(QPainter& painter, const QRectF& rect, const QColor& fill, const QColor& line,
             double width = 1, double radius = kRadius) {
  painter.save();
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setBrush(fill);
  painter.setPen(QPen(line, width));
  const double inset = width / 2;
  painter.drawRoundedRect(rect.adjusted(inset, inset, -inset, -inset), radius, radius);
  painter.restore();
}

/// Draws the box of a field. While the field has the keyboard, its line has the accent colour.
void DrawField(QPainter& painter, const QStyleOption& option, const QColor& fill) {
  const Colors colors(option);
  const bool has_focus = Has(option, QStyle::State_HasFocus) && Has(option, QStyle::State_Enabled);
  DrawBox(painter, option.rect, fill, has_focus ? colors.accent : colors.line, has_focus ? 2 : 1);
}

void DrawArrow(QPainter& painter, const QRectF& place, const QColor& color, bool up) {
  const double size = std::min(place.width(), place.height() * 1.6) * 0.42;
  const double rise = up ? -size / 4 : size / 4;
  const QPointF center = place.center();
  painter.save();
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(QPen(color, std::max(1.4, size / 6), Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
  painter.drawPolyline(QPolygonF{{center.x() - size / 2, center.y() - rise},
                                 {center.x(), center.y() + rise},
                                 {center.x() + size / 2, center.y() - rise}});
  painter.restore();
}

/// Whether this is the button that Enter presses from anywhere in the dialog.
bool IsWayOn(const QStyleOption& option, const QWidget* widget) {
  const auto* button = qstyleoption_cast<const QStyleOptionButton*>(&option);
  return Has(option, QStyle::State_Enabled) && button &&
         button->features & QStyleOptionButton::DefaultButton &&
         !(widget && widget->property(kAside).toBool());
}

void DrawButton(QPainter& painter, const QStyleOption& option, const QWidget* widget) {
  const Colors colors(option);
  const bool is_enabled = Has(option, QStyle::State_Enabled);
  const bool is_default = IsWayOn(option, widget);
  QColor fill = is_default ? AccentColor(QPalette(Qt::white)) : colors.surface;
  if (Has(option, QStyle::State_Sunken) || Has(option, QStyle::State_On)) {
    fill = Blend(fill, colors.text, 0.16);
  } else if (is_enabled && Has(option, QStyle::State_MouseOver)) {
    fill = Blend(fill, colors.text, 0.07);
  }
  DrawBox(painter, option.rect, fill, is_default ? fill : colors.line);
  if (Has(option, QStyle::State_HasFocus) && is_enabled) {
    // The ring is drawn inside the button, so that it can be seen on a filled one too.
    const QRectF inside = QRectF(option.rect).adjusted(2, 2, -2, -2);
    DrawBox(painter, inside, Qt::transparent, is_default ? Qt::white : colors.accent, 1.5,
            kRadius - 1.5);
  }
}

void DrawCheck(QPainter& painter, const QStyleOption& option) {
  const Colors colors(option);
  const bool is_enabled = Has(option, QStyle::State_Enabled);
  const bool is_marked = Has(option, QStyle::State_On) || Has(option, QStyle::State_NoChange);
  const QColor fill = !is_marked ? colors.base : is_enabled ? colors.accent : colors.line;
  DrawBox(painter, option.rect, fill, is_marked ? fill : colors.line, 1.2, 3);
  if (!is_marked) return;
  const QRectF r = option.rect;
  painter.save();
  painter.setRenderHint(QPainter::Antialiasing);
  painter.setPen(QPen(colors.base, r.width() / 8, Qt::SolidLine, Qt::RoundCap, Qt::RoundJoin));
  const auto at = [&r](double x, double y) {
    return QPointF(r.x() + x * r.width(), r.y() + y * r.height());
  };
  if (Has(option, QStyle::State_On)) {
    painter.drawPolyline(QPolygonF{at(0.25, 0.52), at(0.43, 0.70), at(0.76, 0.32)});
  } else {
    painter.drawLine(at(0.28, 0.5), at(0.72, 0.5));
  }
  painter.restore();
}

void DrawRadio(QPainter& painter, const QStyleOption& option) {
  const Colors colors(option);
  const bool is_on = Has(option, QStyle::State_On);
  const QColor mark = Has(option, QStyle::State_Enabled) ? colors.accent : colors.line;
  const double radius = option.rect.width() / 2.0;
  DrawBox(painter, option.rect, is_on ? mark : colors.base, is_on ? mark : colors.line, 1.2,
          radius);
  if (!is_on) return;
  const double inset = option.rect.width() * 0.32;
  DrawBox(painter, QRectF(option.rect).adjusted(inset, inset, -inset, -inset), colors.base,
          colors.base, 0.1, radius);
}

/// Draws a progress bar or a sound level as a slim bar in the middle of its area.
void DrawMeter(QPainter& painter, const QStyleOptionProgressBar& bar) {
  const Colors colors(bar);
  const double height = bar.fontMetrics.height() / 3.0;
  QRectF groove = bar.rect;
  groove.setTop(groove.center().y() - height / 2);
  groove.setHeight(height);
  DrawBox(painter, groove, Blend(colors.base, colors.text, 0.2), colors.line, 1, height / 2);
  const int range = std::max(bar.maximum - bar.minimum, 1);
  groove.setWidth(groove.width() * (bar.progress - bar.minimum) / range);
  if (groove.width() < 1) return;
  DrawBox(painter, groove, colors.accent, Qt::transparent, 0, height / 2);
}

/// Draws the frame of a group, below the group's title.
void DrawGroup(QPainter& painter, const QStyleOption& option, const QWidget* widget) {
  const Colors colors(option);
  const auto* group = dynamic_cast<const QGroupBox*>(widget);
  const int title = group && !group->title().isEmpty() ? option.fontMetrics.height() * 5 / 4 : 0;
  DrawBox(painter, option.rect.adjusted(0, title, 0, 0), Qt::transparent,
          Blend(colors.base, colors.text, 0.2));
}

}  // namespace

QColor Blend(const QColor& a, const QColor& b, double share) {
  const auto mix = [share](int x, int y) { return qRound(x + (y - x) * share); };
  return {mix(a.red(), b.red()), mix(a.green(), b.green()), mix(a.blue(), b.blue())};
}

CalmStyle::CalmStyle() : QProxyStyle("fusion") {}

void CalmStyle::drawPrimitive(PrimitiveElement element, const QStyleOption* option,
                              QPainter* painter, const QWidget* widget) const {
  switch (element) {
    case PE_PanelButtonCommand:
      DrawButton(*painter, *option, widget);
      return;
    case PE_FrameDefaultButton:
      return;
    case PE_PanelLineEdit:
      // The fields inside spin boxes and combo boxes have no box of their own.
      if (const auto* frame = qstyleoption_cast<const QStyleOptionFrame*>(option);
          frame && frame->lineWidth > 0) {
        DrawField(*painter, *option, option->palette.color(QPalette::Base));
      }
      return;
    case PE_FrameLineEdit:
      return;
    case PE_Frame:
      DrawField(*painter, *option, Qt::transparent);
      return;
    case PE_FrameFocusRect:
      if (!dynamic_cast<const QAbstractButton*>(widget)) break;
      DrawBox(*painter, option->rect, Qt::transparent, AccentColor(option->palette), 1.2, 3);
      return;
    case PE_FrameGroupBox:
      DrawGroup(*painter, *option, widget);
      return;
    case PE_IndicatorCheckBox:
    case PE_IndicatorItemViewItemCheck:
      DrawCheck(*painter, *option);
      return;
    case PE_IndicatorRadioButton:
      DrawRadio(*painter, *option);
      return;
    default:
      break;
  }
  QProxyStyle::drawPrimitive(element, option, painter, widget);
}

void CalmStyle::drawControl(ControlElement element, const QStyleOption* option, QPainter* painter,
                            const QWidget* widget) const {
  const auto* button = qstyleoption_cast<const QStyleOptionButton*>(option);
  if (element == CE_PushButtonLabel && IsWayOn(*option, widget)) {
    QStyleOptionButton on_accent = *button;
    on_accent.palette.setColor(QPalette::ButtonText, Qt::white);
    QProxyStyle::drawControl(element, &on_accent, painter, widget);
    return;
  }
  const auto* bar = qstyleoption_cast<const QStyleOptionProgressBar*>(option);
  if (element == CE_ProgressBar && bar && !bar->textVisible && bar->maximum > bar->minimum) {
    DrawMeter(*painter, *bar);
    return;
  }
  QProxyStyle::drawControl(element, option, painter, widget);
}

void CalmStyle::drawComplexControl(ComplexControl control, const QStyleOptionComplex* option,
                                   QPainter* painter, const QWidget* widget) const {
  const Colors colors(*option);
  if (const auto* combo = qstyleoption_cast<const QStyleOptionComboBox*>(option);
      combo && control == CC_ComboBox) {
    DrawField(*painter, *option, combo->editable ? colors.base : colors.surface);
    const QRect arrow = subControlRect(CC_ComboBox, option, SC_ComboBoxArrow, widget);
    DrawArrow(*painter, arrow, colors.text, false);
    return;
  }
  if (const auto* spin = qstyleoption_cast<const QStyleOptionSpinBox*>(option);
      spin && control == CC_SpinBox) {
    DrawField(*painter, *option, colors.base);
    for (const auto& [part, step] :
         {std::pair{SC_SpinBoxUp, QAbstractSpinBox::StepUpEnabled},
          std::pair{SC_SpinBoxDown, QAbstractSpinBox::StepDownEnabled}}) {
      if (!(spin->subControls & part)) continue;
      const bool is_possible = spin->stepEnabled & step && Has(*option, State_Enabled);
      DrawArrow(*painter, subControlRect(CC_SpinBox, option, part, widget),
                is_possible ? colors.text : colors.line, part == SC_SpinBoxUp);
    }
    return;
  }
  QProxyStyle::drawComplexControl(control, option, painter, widget);
}

int CalmStyle::pixelMetric(PixelMetric metric, const QStyleOption* option,
                           const QWidget* widget) const {
  if (widget) {
    const int height = widget->fontMetrics().height();
    switch (metric) {
      case PM_IndicatorWidth:
      case PM_IndicatorHeight:
      case PM_ExclusiveIndicatorWidth:
      case PM_ExclusiveIndicatorHeight:
        return height * 9 / 10;
      case PM_ButtonIconSize:
      case PM_SmallIconSize:
      case PM_ListViewIconSize:
        return height * 11 / 10;
      case PM_FocusFrameHMargin:  // the space before and behind the text of list rows and headings
        return height / 3;
      case PM_CheckBoxLabelSpacing:
      case PM_RadioButtonLabelSpacing:
        return height / 2;
      default:
        break;
    }
  }
  return QProxyStyle::pixelMetric(metric, option, widget);
}

QRect CalmStyle::subElementRect(SubElement element, const QStyleOption* option,
                                const QWidget* widget) const {
  const QRect rect = QProxyStyle::subElementRect(element, option, widget);
  if (element != SE_LineEditContents) return rect;
  const int margin = option->fontMetrics.height() / 6;
  return rect.adjusted(margin, 0, -margin, 0);
}

QSize CalmStyle::sizeFromContents(ContentsType type, const QStyleOption* option, const QSize& size,
                                  const QWidget* widget) const {
  QSize result = QProxyStyle::sizeFromContents(type, option, size, widget);
  if (!widget) return result;
  // All controls that can stand in a line have the same height.
  const int text = widget->fontMetrics().height();
  const int line = text + text * 3 / 4;
  switch (type) {
    case CT_PushButton: {
      const auto* button = qstyleoption_cast<const QStyleOptionButton*>(option);
      const bool has_text = button && !button->text.isEmpty();
      return {has_text ? std::max(result.width() + text, text * 5) : line,
              std::max(result.height(), line)};
    }
    case CT_LineEdit:
    case CT_ComboBox:
    case CT_SpinBox:
      return {result.width(), std::max(result.height(), line)};
    case CT_ItemViewItem:
      return {result.width() + text / 2, std::max(result.height(), text + text / 3)};
    case CT_HeaderSection:
      return {result.width() + text / 2, std::max(result.height(), text + text / 2)};
    default:
      return result;
  }
}

int CalmStyle::styleHint(StyleHint hint, const QStyleOption* option, const QWidget* widget,
                         QStyleHintReturn* answer) const {
  switch (hint) {
    case SH_UnderlineShortcut:
      return 1;
    case SH_DialogButtonBox_ButtonsHaveIcons:
      return 0;
    default:
      return QProxyStyle::styleHint(hint, option, widget, answer);
  }
}

}  // namespace quorvex
