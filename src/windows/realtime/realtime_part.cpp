#include "windows/realtime/realtime_part.h"

#include <QPointer>
#include <QTimer>

#include "audio/files/wave_head.h"
#include "command_ids.h"
#include "document/editing/recent_strokes.h"
#include "document/eng_doc.h"
#include "realtime/output_choices.h"
#include "realtime/outputs.h"
#include "settings/user_set.h"
#include "translation/session/session_start.h"
#include "translation/tran_thread.h"
#include "windows/frame/child_frame.h"
#include "windows/frame/free_place.h"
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

/// Who forgets to switch output on again behind a sidebar sees the text on her own screen as ever.
QString DescribeOutputOff(const CMainFrame& frame) {
  CEngDoc* const document = frame.FindTranslatingDocument();
  const CTranThread* const session = document ? GetTranslationSession(*document) : nullptr;
  const bool is_off = session && session->HasOutputs() && !session->IsOutputWanted();
  const bool is_written = is_off && document->Get<RecentStrokes>().AreComing();
  return is_written ? CMainFrame::tr("Output is off: no receiver gets what you write") : QString();
}

/// The same for a single output, which may be meant to stay off all day.
QString DescribeSingleOff(const CMainFrame& frame, const RealtimeOutputs& outputs) {
  std::string lines;
  for (int i = 0; i < outputs.size() && GetLive(frame).sends_output; ++i) {
    if (outputs[i].enabled() || !outputs[i].IsOpen()) continue;
    lines += "Off alone: " + DescribeOutput(outputs[i].settings()) + '\n';
  }
  return NameToQt(lines);
}

/// On her own screen the user sees every letter as it is.
QString DescribeLostLetters(const RealtimeOutputs& outputs) {
  QString lines;
  for (int i = 0; i < outputs.size(); ++i) {
    const std::u16string& lost = outputs[i].lost_letters();
    if (lost.empty() || !outputs[i].IsOpen()) continue;
    lines += CMainFrame::tr("Readers get \"?\" in place of %1 - %2")
                 .arg(ToQt(lost), NameToQt(DescribeOutput(outputs[i].settings()))) +
             '\n';
  }
  return lines;
}

/// Sets the functions that outputs need from other subjects.
void ConnectOutputs(CMainFrame& frame, OutputHost& host) {
  host.open_cart_window = [&frame] { return OpenCartWindow(frame, GetUserSet()); };
  host.type_elsewhere = [](std::string_view macro, std::u16string_view text) {
    if (auto* player = FindService<MacroPlayer>()) player->PlayElsewhere(macro, text);
  };
  host.get_recording = [&frame] {
    const SessionRecorder* const recorder = frame.host().recorder();
    return recorder && recorder->IsRecording() ? recorder->GetRecordingName()
                                               : std::filesystem::path();
  };
  host.get_silence = [](const std::filesystem::path& recording) {
    const std::optional<WaveHead> head = ReadWaveHead(recording);
    return head ? head->format.SilenceByte() : '\0';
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

/// Opens the preview with the first captions of a job, and closes it with the job unless the user
/// had opened it before.
class PreviewOpener {
 public:
  explicit PreviewOpener(CMainFrame& frame) : frame_(frame) {}

  /// Queued, so that the job's window and "Status" have their places first.
  void ShowSoon() {
    if (std::exchange(is_due_, true)) return;
    QTimer::singleShot(0, &frame_, [this] {
      if (std::exchange(is_due_, false)) Show();
    });
  }

  void OnSessionEnded(RealtimeOutputs& outputs) {
    is_due_ = false;
    if (COutReal* shown = outputs.first(); shown && !shown->IsOpen()) shown->screen().Clear();
    if (QWidget* const preview = std::exchange(opened_, nullptr)) preview->hide();
  }

 private:
  void Show() {
    QWidget& preview = *frame_.GetUtilityWindow(cmd::kCaptionPreview, true);
    if (preview.isVisible()) return;
    preview.setAttribute(Qt::WA_ShowWithoutActivating);
    preview.show();
    opened_ = &preview;
  }

  CMainFrame& frame_;
  bool is_due_ = false;
  QPointer<QWidget> opened_;
};

}  // namespace

void AddRealtimePart(CMainFrame& frame) {
  AddModemCalls(frame);
  AddOutputStages(frame);
  AddStatusDisplay(frame);
  RealtimeOutputs& outputs = *frame.host().outputs();
  ConnectOutputs(frame, outputs.host());
  auto& opener = frame.services().Keep<PreviewOpener>(frame);
  QObject::connect(&frame.host(), &ProgramHost::SessionEnded, &frame,
                   [&outputs, &opener] { opener.OnSessionEnded(outputs); });
  frame.AddTroubleReport([&frame] { return DescribeOutputOff(frame); });
  frame.AddTroubleReport([&outputs] { return NameToQt(outputs.DescribeTrouble()); });
  constexpr bool kCanBePutAway = true;
  frame.AddTroubleReport([&frame, &outputs] { return DescribeSingleOff(frame, outputs); },
                         kCanBePutAway);
  frame.AddTroubleReport([&outputs] { return DescribeLostLetters(outputs); }, kCanBePutAway);
  frame.AddUtilityWindow(cmd::kCaptionPreview, [&frame, &outputs](QWidget* parent) {
    auto* preview = new CPrevDlg(
        outputs, GetUserSet(), [&frame] { return GetLive(frame); }, parent);
    preview->TakeFirstPlace(FindFreePlace(frame, CPrevDlg::kLeastWidth));
    return preview;
  });
  outputs.host().show_preview = [&opener] { opener.ShowSoon(); };
}

}  // namespace quorvex
