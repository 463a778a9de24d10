#include "command_ids.h"
#include "core/text/code_page.h"
#include "core/text/strings.h"
#include "document/pages/line_numbers.h"
#include "editor/find/find_commands.h"
#include "editor/find/scans.h"
#include "layout/pages/running_paragraphs.h"
#include "windows/editor/editor_commands.h"
#include "windows/editor/editor_subjects.h"
#include "windows/editor/find/find_dialog.h"
#include "windows/editor/find/scan_dialog.h"
#include "windows/kit/choosers/markers_dialog.h"

namespace quorvex {
namespace {

class TranscriptMarkers final : public MarkerList {
 public:
  explicit TranscriptMarkers(EditSession& edit) : edit_(edit) {}

  int CountMarkers() const override { return static_cast<int>(edit_.document().markers().size()); }
  std::string GetMarkerName(int index) const override { return marker(index).label; }
  std::string DescribeMarker(int index) const override {
    const CDocHandle& at = marker(index).position;
    return WStringToStdString(CitePage(at)) + ',' + IntToString(GetLineNumber(at));
  }
  void AddMarker(const std::string& name) override {
    edit_.document().EditMarkers().push_back({name, StayingPosition(edit_.cursor)});
  }
  void DeleteMarker(int index) override {
    std::vector<CMarker>& markers = edit_.document().EditMarkers();
    markers.erase(markers.begin() + index);
  }
  void JumpToMarker(int index) override {
    edit_.Move([&] { edit_.MoveCursorTo(marker(index).position); });
  }

 private:
  const CMarker& marker(int index) const { return edit_.document().markers()[index]; }

  EditSession& edit_;
};

void AskAndFind(CEngChildFrame& window) {
  EditSession& edit = window.edit();
  CFindDlg dialog(edit, window.window());
  dialog.KeepClearOf(window.GetCaretLine());
  if (RunDialog(dialog)) Search(edit, dialog.GetRequest());
}

void AskAndScan(CEngView& view, int direction) {
  CScanDlg dialog(GetLastScan(view.edit()), view.window());
  if (RunDialog(dialog) && dialog.flags != 0) ScanTo(view.edit(), dialog.flags | direction);
}

void ShowMarkers(CEngChildFrame& window) {
  window.edit().PushJumpHistory();
  TranscriptMarkers markers(window.edit());
  CMarkDlg dialog(markers, window.window());
  dialog.KeepClearOf(window.GetCaretLine());
  RunDialog(dialog);
}

}  // namespace

void AddSearchCommands(CMainFrame& frame) {
  EditorCommands editor(frame);
  editor.On(cmd::kFind, AskAndFind);
  editor.OnView(cmd::kNextScan, [](CEngView& view) { AskAndScan(view, 0); });
  editor.OnView(cmd::kPreviousScan, [](CEngView& view) { AskAndScan(view, kScanBackward); });
  editor.On(cmd::kMarkers, ShowMarkers);
}

}  // namespace quorvex
