#include "windows/editor/editor_part.h"

#include "translation/tran_thread.h"
#include "windows/editor/eng_child_frame.h"
#include "windows/editor/virtual_realtime.h"
#include "windows/frame/main_frame.h"

namespace quorvex {
namespace {

/// The controls of a replay come and go with it.
void AddReplayControls(CMainFrame& frame) {
  auto* controls = new CVRDlg(&frame, [&frame] {
    frame.activateWindow();
    if (ChildFrame* window = frame.windows().active()) frame.windows().Activate(*window);
  });
  frame.services().Offer<ReplayControl>(*controls);
  QObject::connect(&frame.host(), &ProgramHost::SessionStarted, controls,
                   [controls](const CTranThread& session) {
                     if (session.mode() == TranslationMode::kVirtualRealtime) controls->Begin();
                   });
  QObject::connect(&frame.host(), &ProgramHost::SessionEnded, controls,
                   [controls] { controls->hide(); });
}

}  // namespace

void AddEditorPart(CMainFrame& frame) {
  frame.windows().SetFactory(DocumentKind::kTranscript, [](DocumentLease document) {
    return new CEngChildFrame(std::move(document));
  });
  AddReplayControls(frame);
}

}  // namespace quorvex
