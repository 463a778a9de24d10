#include "windows/realtime/realtime_part.h"

#include "command_ids.h"
#include "document/eng_doc.h"
#include "realtime/outputs.h"
#include "settings/user_set.h"
#include "translation/session/session_start.h"
#include "translation/tran_thread.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/services/macro_player.h"
#include "windows/kit/qt_text.h"
#include "windows/realtime/cart_window.h"
#include "windows/realtime/modem_calls.h"
#include "windows/realtime/output_stages.h"
#include "windows/realtime/prev_dlg.h"
#include "windows/realtime/status_display.h"
#include "writers/links/packet_link.h"

namespace quorvex {
namespace {

CPrevDlg::Live GetLive(const CMainFrame& frame) {
  const CEngDoc* document = frame.FindTranslatingDocument();
  const CTranThread* session = document ? GetTranslationSession(*document) : nullptr;
  if (!session) return {};
  return {.sends_output = session->IsSendingOutput(),
          .takes_external_text = session->writer() && session->writer()->previews_text()};
}

/// What outputs need of other subjects.
void ConnectOutputs(CMainFrame& frame, OutputHost& host) {
  host.open_cart_window = [] { return OpenCartWindow(GetUserSet()); };
  host.type_elsewhere = [](std::string_view macro, std::string_view text) {
    if (auto* player = FindService<MacroPlayer>()) player->PlayElsewhere(macro, text);
  };
  host.get_recording = [&frame] {
    const SessionRecorder* const recorder = frame.host().recorder();
    return recorder && recorder->IsRecording() ? recorder->GetRecordingName()
                                               : std::filesystem::path();
  };
  host.take_peer_entry = [&frame](std::string_view entry) {
    const CEngDoc* const document = frame.FindTranslatingDocument();
    CTranThread* const session = document ? GetTranslationSession(*document) : nullptr;
    if (session) HandleHostPacket(CEdSocket::kEntry, entry, *session);
  };
  host.show_server_message = [&frame](std::string_view text) {
    frame.ShowServerMessage(text, {}, Qt::red);
  };
}

void EmptyPreview(RealtimeOutputs& outputs) {
  if (COutReal* shown = outputs.first(); shown && !shown->IsOpen()) shown->screen().Clear();
}

}  // namespace

void AddRealtimePart(CMainFrame& frame) {
  AddModemCalls(frame);
  AddOutputStages(frame);
  AddStatusDisplay(frame);
  RealtimeOutputs& outputs = *frame.host().outputs();
  ConnectOutputs(frame, outputs.host());
  QObject::connect(&frame.host(), &ProgramHost::SessionEnded, &frame,
                   [&outputs] { EmptyPreview(outputs); });
  frame.AddTroubleReport([&outputs] { return ToQt(outputs.DescribeTrouble()); });
  frame.AddUtilityWindow(cmd::kCaptionPreview, [&frame, &outputs](QWidget* parent) {
    return new CPrevDlg(
        outputs, GetUserSet(), [&frame] { return GetLive(frame); }, parent);
  });
  outputs.host().show_preview = [&frame] {
    QWidget* preview = frame.GetUtilityWindow(cmd::kCaptionPreview, true);
    preview->setAttribute(Qt::WA_ShowWithoutActivating);
    preview->show();
  };
}

}  // namespace quorvex
