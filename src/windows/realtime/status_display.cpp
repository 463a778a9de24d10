#include "windows/realtime/status_display.h"

#include <QTimer>

#include "audio/mm_thread.h"
#include "command_ids.h"
#include "document/document_registry.h"
#include "settings/user_set.h"
#include "translation/tran_thread.h"
#include "windows/frame/child_frame.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/services/display_setup.h"
#include "windows/frame/services/info_display.h"
#include "windows/frame/services/multimedia.h"
#include "windows/kit/window_prompts.h"
#include "windows/realtime/status_dialog.h"

namespace quorvex {
namespace {

constexpr int kUpdateMs = 100;

/// When the last text was written; 0 when notes are being translated, which is faster than anybody
/// writes and so gives no speed.
std::int32_t GetLastTextTime(const CEngDoc& document) {
  CTranThread* const session = GetTranslationSession(document);
  const bool is_live = session && session->IsRunning() && session->IsLive();
  return is_live ? session->stage().state().last_text_time : 0;
}

class StatusDisplay final : public StatisticsSetup {
 public:
  explicit StatusDisplay(CMainFrame& frame) : frame_(frame) {
    QObject::connect(&timer_, &QTimer::timeout, [this] { OnUpdateStatus(); });
  }
  ~StatusDisplay() { Stop(); }

  void Start() {
    timer_.start(kUpdateMs);
    DocumentRegistry::Get().hooks.transcript_closed = [this] {
      if (window() && window()->isVisible() && !frame_.IsTranslating()) window()->reject();
    };
  }
  void Stop() {
    timer_.stop();
    DocumentRegistry::Get().hooks.transcript_closed = nullptr;
  }

  void SetUpStatistics(QWidget* parent) override { RunDialog(CRTStatusCfgDlg(parent)); }

 private:
  CRTStatusDlg* window() const {
    return static_cast<CRTStatusDlg*>(frame_.GetUtilityWindow(cmd::kRealtimeStatus));
  }

  CEngDoc* FindDocument() const {
    if (CEngDoc* const live = frame_.FindTranslatingDocument()) return live;
    ChildFrame* const active = frame_.windows().active();
    return active && active->HasDocument() ? active->transcript() : nullptr;
  }

  void OnUpdateStatus() {
    if (PumpRest::IsOn()) return;
    const int rows = GetUserSet().settings.display.status_rows;
    CEngDoc* const document = FindDocument();
    if (std::exchange(counted_, document) != document) figures_ = {};
    if (document) figures_.Update(*document, GetLastTextTime(*document));

    const CMMThread* const audio = GetMultimediaThread();
    if (window() && window()->isVisible()) {
      window()->Show(figures_, audio && (rows & kAudio1Row) ? audio->GetLevel(0) : 0);
    }
    if (InfoDisplay* const bar = FindService<InfoDisplay>()) {
      bar->ShowStatistics(document ? ToQt(figures_.GetLines(rows)) : QString());
      if (audio) ShowLevels(*audio, *bar);
    }
  }

  static void ShowLevels(const CMMThread& audio, InfoDisplay& bar) {
    std::vector<InfoDisplay::Channel> channels;
    for (int i = 0; i < audio.CountRecordingChannels(); ++i) {
      channels.push_back({static_cast<std::uint8_t>(audio.GetLevel(i)), audio.GetWaveTrace(i)});
      auto& trace = channels.back().trace;
      trace.resize(std::min<std::size_t>(trace.size(), std::max(bar.CountTraceColumns(), 0)));
    }
    bar.ShowLevels(std::move(channels));
  }

  CMainFrame& frame_;
  const CEngDoc* counted_ = nullptr;
  StatusFigures figures_;
  QTimer timer_;
};

}  // namespace

void AddStatusDisplay(CMainFrame& frame) {
  auto& display = frame.services().Keep<StatusDisplay>(frame);
  frame.services().Offer<StatisticsSetup>(display);
  frame.AddUtilityWindow(cmd::kRealtimeStatus,
                         [](QWidget* parent) { return new CRTStatusDlg(parent); });
  frame.AddStage({"Show translation statistics", Doing([&display] { display.Start(); }),
                  Doing([&display] { display.Stop(); })});
}

}  // namespace quorvex
