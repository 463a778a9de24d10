#include "command_ids.h"
#include "windows/editor/bars/info_bar.h"
#include "windows/editor/bars/notes_bar.h"
#include "windows/editor/bars/paragraph_bar.h"
#include "windows/editor/bars/ruler_bar.h"
#include "windows/editor/bars/view_toggles_dialog.h"
#include "windows/editor/editor_commands.h"
#include "windows/editor/editor_subjects.h"

namespace quorvex {
namespace {

template <class Bar>
QWidget* Make(ChildFrame& window) {
  auto* bar = new Bar(dynamic_cast<CEngChildFrame&>(window));
  bar->setObjectName(bar->accessibleName());
  return bar;
}

CTrackBar& NotesBar(CEngChildFrame& window) {
  return dynamic_cast<CTrackBar&>(*window.findChild<QWidget*>("Steno notes"));
}

void AddNotesBar(CMainFrame& frame) {
  frame.AddWindowBar(DocumentKind::kTranscript, {.edge = Qt::RightEdge, .make = Make<CTrackBar>});
  EditorCommands(frame)
      .On(cmd::kNoteBar,
          [](CEngChildFrame& window) {
            NotesBar(window).ToggleNoteBar(window.active_view().screen().scheme().auto_zoom);
          })
      .CheckedIf([](CEngChildFrame& window) { return NotesBar(window).is_wanted(); });
}

}  // namespace

void AddBars(CMainFrame& frame) {
  AddInfoBar(frame);
  AddNotesBar(frame);
  frame.AddWindowBar(DocumentKind::kTranscript,
                     {.edge = Qt::LeftEdge,
                      .make = Make<CPghBar>,
                      .setting = []() -> bool& { return GetUserSet().settings.display.pgh_bar; },
                      .command = cmd::kParagraphBar});
  frame.AddWindowBar(DocumentKind::kTranscript,
                     {.edge = Qt::TopEdge,
                      .make = Make<CRulerBar>,
                      .setting = []() -> bool& { return GetUserSet().settings.display.ruler; },
                      .command = cmd::kRuler});
  frame.commands().On(cmd::kViewToggles, [&frame] { RunDialog(CToggleViewDlg(frame, &frame)); });
}

}  // namespace quorvex
