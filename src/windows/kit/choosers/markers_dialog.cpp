#include "windows/kit/choosers/markers_dialog.h"

#include "command_ids.h"
#include "core/prompts.h"
#include "dialog_ids/choosers.h"
#include "string_ids/editor.h"

namespace quorvex {

using namespace dlg::markers;

CMarkDlg::CMarkDlg(MarkerList& markers, QWidget* parent)
    : CDialogExt(dlg::kMarkers, parent), markers_(markers) {
  SetCaptionIcon(cmd::kMarkers);
  FillList(0);
  OnClick(kNew, [this] { New(); });
  OnClick(kDelete, [this] { Delete(); });
  OnClick(kJump, [this] { Jump(); });
  OnDoubleClick(kList, [this] { Jump(); });
  FocusControl(kList);
}

void CMarkDlg::FillList(int chosen) {
  std::vector<std::string> lines;
  for (int i = 0; i < markers_.CountMarkers(); ++i) {
    lines.push_back(markers_.GetMarkerName(i) + " (" + markers_.DescribeMarker(i) + ")");
  }
  SetItems(kList, lines);
  SetNumber(kList, std::min(chosen, markers_.CountMarkers() - 1));
  for (const int button : {kDelete, kJump}) EnableControl(button, !lines.empty());
}

int CMarkDlg::GetChosen() const {
  const int row = GetNumber(kList);
  return row < markers_.CountMarkers() ? row : -1;
}

void CMarkDlg::New() {
  std::string name = GetChosen() < 0 ? std::string() : markers_.GetMarkerName(GetChosen());
  if (!AskForText(str::kNewMarkerName, name)) return;
  markers_.AddMarker(name);
  FillList(markers_.CountMarkers() - 1);
  FocusControl(kList);
}

void CMarkDlg::Delete() {
  const int chosen = GetChosen();
  if (chosen < 0) return;
  markers_.DeleteMarker(chosen);
  FillList(chosen);
  FocusControl(kList);
}

void CMarkDlg::Jump() {
  if (GetChosen() >= 0) markers_.JumpToMarker(GetChosen());
  FocusControl(kList);
}

}  // namespace quorvex
