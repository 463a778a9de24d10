#include "windows/editor/page_box/box_line_dialog.h"

#include "dialog_ids/editor_bars.h"
#include "editor/page_box/box_style.h"

namespace quorvex {

using namespace dlg::line_properties;

CBoxLineDlg::CBoxLineDlg(const PageLayout& given, int line, QWidget* parent)
    : CDialogExt(dlg::kLineProperties, parent), layout(given) {
  BoxLine& own = layout.box_lines[line];
  BindChoice(kSingle, own.lines, {1, 2});
  Bind(kSeparation, own.separation);
  Bind(kThickness, own.thickness);
  Bind(kFloating, own.floating);
  Bind([this] { SetChecked(kLink); },
       [this, line] {
         if (IsChecked(kLink)) LinkBoxLines(layout, line);
       });
  // Without a separation, a double line would look like a single one, so it gets the usual one.
  OnUserChange(kDouble, [this] {
    constexpr int kUsualSeparation = 45;
    if (IsChecked(kDouble) && GetNumber(kSeparation) == 0) SetNumber(kSeparation, kUsualSeparation);
  });
  OnUserChange(kFloating, [this, line] {
    if (!IsChecked(kFloating)) SnapBoxLine(layout, line);
  });
}

}  // namespace quorvex
