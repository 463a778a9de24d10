#include "windows/session/session_part.h"

#include "command_ids.h"
#include "realtime/outputs.h"
#include "session/shared/shared_session.h"
#include "windows/frame/pump.h"
#include "windows/frame/services/settings_dialogs.h"
#include "windows/frame/window_commands.h"
#include "windows/session/confluxa_setup_dialog.h"
#include "windows/session/connection_dialog.h"
#include "windows/session/program_sessions.h"
#include "windows/session/session_commands.h"
#include "writers/session_link.h"

namespace quorvex {
namespace {

void AddCommands(CMainFrame& frame, ProgramSessions& sessions) {
  WindowCommands<>(frame, DocumentKind::kTranscript)
      .On(cmd::kShareDocument,
          [&sessions](ChildFrame& window) { OnShareDocument(sessions, *window.transcript()); })
      .WhyNot([](ChildFrame& window) {
        const bool is_shared = window.transcript() && FindOpenSession(*window.transcript());
        return is_shared ? CMainFrame::tr("The transcript is shared already.") : QString();
      });
  frame.commands().On(cmd::kEditSharedDocument, [&sessions] { OnEditSharedDocument(sessions); });
  frame.commands()
      .On(cmd::kSendMessage, [&sessions] { OnSendMessage(sessions); })
      .WhyNot([&sessions] {
        const bool has_none = sessions.service()->sessions().empty();
        return has_none ? CMainFrame::tr("No session is open.") : QString();
      });
}

void Start(ProgramSessions& sessions) {
  OutputHost& outputs = sessions.frame().host().outputs()->host();
  outputs.is_service_connected = [&sessions] { return sessions.service()->IsConnected(); };
  outputs.open_session = [&sessions](const OutputSession& wanted) {
    return OpenOutputSession(sessions, wanted);
  };
  SetSessionLink([&sessions] { return OpenWriterSession(sessions); });
  sessions.Start();
}

void Stop(ProgramSessions& sessions) {
  // The outputs are closed now, while there is still a connection to send the last words of a
  // translation. Their own stage ends only later.
  RealtimeOutputs& outputs = *sessions.frame().host().outputs();
  outputs.Close();
  outputs.HoldNothingBack();
  outputs.Pump();
  outputs.host().is_service_connected = nullptr;
  outputs.host().open_session = nullptr;
  SetSessionLink(nullptr);
  sessions.Stop();
}

}  // namespace

void AddSessionPart(CMainFrame& frame) {
  auto& sessions = frame.services().Keep<ProgramSessions>(frame);
  frame.AddUtilityWindow(
      cmd::kConnections,
      [&](QWidget* parent) { return new CConnectionDlg(frame, *sessions.service(), parent); },
      true);
  frame.AddStage({.name = "Create server connection",
                  .start = Doing([&sessions] { Start(sessions); }),
                  .undo = Doing([&sessions] { Stop(sessions); }),
                  .undo_name = "close server connection"});
  frame.pump().AddStep("Sharing", [&sessions] { sessions.service()->Pump(); });
  frame.AddTroubleReport([&sessions] { return sessions.DescribeTrouble(); });
  GetSettingsDialogs(frame.services()).confluxa = EditConfluxaSettings;
  AddCommands(frame, sessions);
}

}  // namespace quorvex
