#include "windows/dictionary/dix_commands.h"

#include "command_ids.h"
#include "settings/user_set.h"
#include "windows/dictionary/dix_info_bar.h"
#include "windows/dictionary/options/display_dialog.h"
#include "windows/dictionary/print/print_entries.h"
#include "windows/frame/services/settings_dialogs.h"
#include "windows/kit/choosers/markers_dialog.h"
#include "windows/kit/font_picker.h"
#include "windows/kit/wait_cursor.h"

namespace quorvex {
namespace {

using Move = DixList::Move;

class ViewMarkers final : public MarkerList {
 public:
  explicit ViewMarkers(CDixView& view) : view_(view), markers_(view.list().markers) {}

  int CountMarkers() const override { return static_cast<int>(markers_.size()); }
  std::string GetMarkerName(int index) const override { return At(index).name; }
  std::string DescribeMarker(int index) const override {
    return DixEntryStenoText(At(index).entry);
  }
  void AddMarker(const std::string& name) override {
    markers_.push_back({name, view_.list().CurrentEntry().value_or(DixEntry())});
  }
  void DeleteMarker(int index) override { markers_.erase(markers_.begin() + index); }
  void JumpToMarker(int index) override { view_.SelectEntry(At(index).entry); }

 private:
  const DixMarker& At(int index) const { return markers_[static_cast<std::size_t>(index)]; }

  CDixView& view_;
  std::vector<DixMarker>& markers_;
};

void AddMoves(DixCommands& commands) {
  constexpr struct {
    int command;
    Move move;
    bool extend = false;
  } kMoves[] = {
      {cmd::kMoveUp, Move::kUp},
      {cmd::kMoveDown, Move::kDown},
      {cmd::kPageUp, Move::kPageUp},
      {cmd::kPageDown, Move::kPageDown},
      {cmd::kMoveHome, Move::kFirst},
      {cmd::kMoveEnd, Move::kLast},
      {cmd::kTopOfScreen, Move::kScreenTop},
      {cmd::kBottomOfScreen, Move::kScreenBottom},
      {cmd::kTopOfText, Move::kFirst},
      {cmd::kBottomOfText, Move::kLast},
      {cmd::kBlockUp, Move::kUp, true},
      {cmd::kBlockDown, Move::kDown, true},
      {cmd::kBlockHome, Move::kFirst, true},
      {cmd::kBlockEnd, Move::kLast, true},
      {cmd::kBlockPageUp, Move::kPageUp, true},
      {cmd::kBlockPageDown, Move::kPageDown, true},
      {cmd::kBlockTop, Move::kFirst, true},
      {cmd::kBlockBottom, Move::kLast, true},
  };
  for (const auto& m : kMoves) {
    commands.On(m.command, [m](CDixView& view) { view.MoveCursor(m.move, m.extend); });
  }
  commands.On(cmd::kBlockMark, [](CDixView& view) { view.list().BeginBlock(); });
  commands.On(cmd::kAbort, [](CDixView& view) { view.list().DeselectAll(); });
  commands.On(cmd::kLastEditPoint, [](CDixView& view) { view.list().GoToLastEditPoint(); });
  commands.On(cmd::kMarkers, [](CDixView& view) {
    ViewMarkers markers(view);
    RunDialog(CMarkDlg(markers, &view));
  });
}

FontEntry& DictionaryFont() { return GetUserSet().settings.display.dix_font; }

/// A font's height that is negative means that of the letters, a positive one that of the line.
int Zoomed(int height, int step) {
  constexpr int kLeastLine = 10;
  if (height <= 0) return std::min(height - step, -1);
  return step < 0 && height <= kLeastLine ? height : height + step;
}

void OnDisplay(CDixView& view) {
  CDixDspDlg dialog(view);
  if (!RunDialog(dialog) || !dialog.sort) return;
  const WaitCursor waiting;
  view.list().SetOrder(dialog.sort->kind, dialog.sort->ascending);
}

void AddLooks(DixCommands& commands, CMainFrame& frame) {
  const auto on = [&](int command, std::function<void(CDixView&)> change) {
    commands.On(command, [&frame, change](CDixView& view) {
      change(view);
      frame.ApplySettings();
    });
  };
  on(cmd::kFont, [](CDixView& view) {
    FontEntry& font = DictionaryFont();
    font = ChooseFont(&view, font, FontUse::kWindow).value_or(font);
  });
  on(cmd::kZoomIn, [](CDixView&) { DictionaryFont().height = Zoomed(DictionaryFont().height, 1); });
  on(cmd::kZoomOut,
     [](CDixView&) { DictionaryFont().height = Zoomed(DictionaryFont().height, -1); });
  on(cmd::kDisplay, OnDisplay);
  const SettingsDialogs& dialogs = GetSettingsDialogs(frame.services());
  on(cmd::kViewToggles, [&dialogs](CDixView& view) { dialogs.view_toggles(&view); });
}

}  // namespace

DixCommands::Added DixCommands::On(int id, std::function<void(CDixView&)> run) {
  return windows_.On(id, [run = std::move(run)](CDixChildFrame& window) {
    run(window.view());
    window.view().ShowCurrentRow();
  });
}

DixCommands::Added DixCommands::OnMarked(int id, std::function<void(CDixView&)> run) {
  return On(id, std::move(run)).WhyNot([](CDixChildFrame& window) {
    return window.list().CountMarked() > 0 ? QString() : CDixView::tr("No entry is marked.");
  });
}

void AddDictionaryWindows(CMainFrame& frame) {
  frame.windows().SetFactory(DocumentKind::kDictionary, [](DocumentLease document) {
    return new CDixChildFrame(std::move(document));
  });
  frame.AddWindowBar(
      DocumentKind::kDictionary,
      {.edge = Qt::RightEdge,
       .make =
           [](ChildFrame& window) {
             return new CDixInfoBar(static_cast<CDixChildFrame&>(window).view());
           },
       .setting = []() -> bool& { return GetUserSet().settings.display.steno_window_dix; },
       .command = cmd::kNoteBar});

  DixCommands commands(frame);
  AddMoves(commands);
  AddLooks(commands, frame);
  AddEntryCommands(commands);
  AddFindCommands(commands);
  AddTransferCommands(commands);
  commands.On(cmd::kPrint, [](CDixView& view) { PrintEntries(view, PrintTarget::kPrinter); });
  commands.On(cmd::kCreatePdf, [](CDixView& view) { PrintEntries(view, PrintTarget::kPdf); });
}

}  // namespace quorvex
