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

/// How many characters and rows a control has room for, unless its template says more.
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
    case kListing:
      return {60, 10};
    case kNumber:
    case kDecimal:
      return {13, 0};  // all have the same width, since they often stand in a column
    case kSlider:
      return {16, 0};
    case kProgress:
      return {30, 0};
    default:
      return {0, 0};
  }
}

/// A message is made as wide as its longest line, but not much wider than usual.
int WidthOfLines(const QLabel& label, int usual) {
  const int lines = label.fontMetrics().size(0, label.text()).width() + 1;
  return lines <= usual * 8 / 5 ? std::max(usual, lines) : usual;
}

int Shrunk(int wanted, int percent, int least) {
  return std::max(wanted * percent / 100, std::min(wanted, least));
}

}  // namespace

bool GrowsAcross(const DialogControl& control) {
  using enum ControlKind;
  const std::string_view grow = control.Option("grow");
  if (!grow.empty()) return grow == "width" || grow == "both";
  return control.Option("wrap") == "yes" ||
         IsOneOf(control.kind, {kEdit, kMemo, kList, kTable, kTree, kListing, kChoice, kCombo,
                                kSlider, kProgress, kTabs, kCustom});
}

bool GrowsDown(const DialogControl& control) {
  using enum ControlKind;
  const std::string_view grow = control.Option("grow");
  if (!grow.empty()) return grow == "height" || grow == "both";
  return IsOneOf(control.kind, {kMemo, kList, kTable, kTree, kListing, kCustom}) ||
         control.Option("font") == "fit";
}

void SetLeastSize(QWidget& widget, const DialogControl& control, const QSize& list_share) {
  constexpr int kLeastLetters = 16;
  constexpr int kLeastRows = 4;
  const bool scrolls = dynamic_cast<QAbstractScrollArea*>(&widget) != nullptr;
  const QSize share = scrolls ? list_share : kWholeLists;
  const QSize usual = UsualSize(control.kind);
  const bool is_fitted = control.Option("font") == "fit";
  const int width =
      Shrunk(NumberOption(control, "width", usual.width()), share.width(), kLeastLetters);
  const int rows = Shrunk(NumberOption(control, "rows", is_fitted ? 1 : usual.height()),
                          share.height(), kLeastRows);
  const QFontMetrics metrics = widget.fontMetrics();
  const int gap = Gap(widget);
  if (width > 0) {
    int least = width * metrics.averageCharWidth() + gap;
    if (const auto* label = dynamic_cast<QLabel*>(&widget); label && label->wordWrap()) {
      least = WidthOfLines(*label, least);
    } else if (IsOneOf(control.kind, {ControlKind::kButton, ControlKind::kLabel})) {
      least = std::max(least, widget.minimumSizeHint().width());  // a caption is never cut off
    }
    widget.setMinimumWidth(least);
  }
  if (rows > 0) widget.setMinimumHeight(rows * (metrics.height() + gap / 3) + gap);
  // The preferred size of lists and memos is larger than this, so it is ignored.
  if (scrolls) widget.setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Ignored);
  // A control whose preferred size is ignored would get no room at all beside a row that grows. So
  // one that doesn't grow has a fixed height.
  if (scrolls && rows > 0 && !GrowsDown(control)) {
    widget.setFixedHeight(widget.minimumHeight());
    widget.setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
  }
}

}  // namespace quorvex
