#include "windows/editor/paragraphs/tabs_dialog.h"

#include "dialog_ids/editor_bars.h"
#include "editor/paragraphs/tab_stops.h"

namespace quorvex {

using namespace dlg::tab_stops;

CTabsDlg::CTabsDlg(PghFormatData& format, QWidget* parent)
    : CDialogExt(dlg::kTabStops, parent), format_(format) {
  OnClick(kAdd, [this] { Fill(AddTabStop(format_, GetNumber(kColumn))); });
  OnClick(kDelete, [this] {
    RemoveTabStop(format_, GetNumber(kStops));
    Fill(GetNumber(kStops));
  });
  OnClick(kClearAll, [this] {
    SetTabStops(format_, {});
    Fill(-1);
  });
  Fill(-1);
}

void CTabsDlg::Fill(int selected) {
  std::vector<AnyText> columns;
  for (const int stop : format_.tab_stops) {
    columns.emplace_back(stop == 0 ? QString() : QString::number(stop / kTwipsPerColumn));
  }
  SetItems(kStops, columns);
  SetNumber(kStops, selected);
  SetNumber(kColumn, 0);
  FocusControl(kColumn);
}

}  // namespace quorvex
