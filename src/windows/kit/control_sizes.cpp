#include "windows/kit/control_sizes.h"

#include <QAbstractScrollArea>
#include <QFontMetrics>
#include <QLabel>
#include <algorithm>

#include "core/resources.h"
#include "windows/kit/style.h"
#include "windows/kit/template_control.h"

namespace quorvex {
namespace {

/// Characters and rows that fit into a control unless its template says more.
QSize UsualSize(ControlKind kind) {
  using enum ControlKind;
  switch (kind) {
    case kEdit:
    case kCombo:
      return {22, 0};
    case kMemo:
      return {44, 4};
    case kList:
    case kTree:
      return {26, 8};
    case kTable:
      return {60, 10};
    case kSlider:
      return {16, 0};
    case kProgress:
      return {30, 0};
    default:
      return {0, 0};
  }
}

/// A message gets the width that its lines were written for, within reason.
int WidthOfLines(const QLabel& label, int usual) {
  const int lines = label.fontMetrics().size(0, label.text()).width() + 1;
  return lines <= usual * 8 / 5 ? std::max(usual, lines) : usual;
}

}  // namespace

bool GrowsAcross(const DialogControl& control) {
  using enum ControlKind;
  const std::string_view grow = control.Option("grow");
  if (!grow.empty()) return grow == "width" || grow == "both";
  return control.Option("wrap") == "yes" ||
         IsOneOf(control.kind, {kEdit, kMemo, kList, kTable, kTree, kChoice, kCombo, kSlider,
                                kProgress, kTabs, kCustom});
}

bool GrowsDown(const DialogControl& control) {
  using enum ControlKind;
  const std::string_view grow = control.Option("grow");
  if (!grow.empty()) return grow == "height" || grow == "both";
  return IsOneOf(control.kind, {kMemo, kList, kTable, kTree, kCustom}) ||
         control.Option("font") == "fit";
}

void SetLeastSize(QWidget& widget, const DialogControl& control) {
  const QSize usual = UsualSize(control.kind);
  const bool is_fitted = control.Option("font") == "fit";
  const int width = NumberOption(control, "width", usual.width());
  const int rows = NumberOption(control, "rows", is_fitted ? 1 : usual.height());
  const QFontMetrics metrics = widget.fontMetrics();
  const int gap = Gap(widget);
  if (width > 0) {
    const int least = width * metrics.averageCharWidth() + gap;
    const auto* label = dynamic_cast<QLabel*>(&widget);
    widget.setMinimumWidth(label && label->wordWrap() ? WidthOfLines(*label, least) : least);
  }
  if (rows > 0) widget.setMinimumHeight(rows * (metrics.height() + gap / 3) + gap);
  // Lists and memos would like to be larger than that.
  if (dynamic_cast<QAbstractScrollArea*>(&widget)) {
    widget.setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
  }
}

}  // namespace quorvex
