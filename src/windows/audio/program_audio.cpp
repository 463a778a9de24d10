#include "windows/audio/program_audio.h"

#include <QApplication>
#include <utility>

#include "audio/transcript/shared_audio.h"
#include "core/prompts.h"
#include "core/resources.h"
#include "document/document_registry.h"
#include "settings/user_set.h"
#include "windows/editor/eng_child_frame.h"
#include "windows/editor/eng_view.h"
#include "windows/frame/command_router.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/pump.h"
#include "windows/kit/alert_text.h"
#include "windows/kit/window_prompts.h"

namespace quorvex {
namespace {

constexpr int kLookMs = 50;

}  // namespace

ProgramAudio::ProgramAudio(CMainFrame& frame) : frame_(frame), notices_(frame) {
  QObject::connect(&timer_, &QTimer::timeout, [this] { Look(); });
}

void ProgramAudio::Open() {
  timer_.start(kLookMs);
  listening.court_players.Open(GetUserSet().profile);
  DocumentRegistry::Get().hooks.stop_playback = [this](const std::filesystem::path& transcript) {
    StopPlaybackOf(transcript);
  };
}

void ProgramAudio::Close() {
  timer_.stop();
  listening.court_players.Close();
  DocumentRegistry::Get().hooks.stop_playback = nullptr;
  StopRecording();
  audio.StopPlayback();
}

/// Also stops the playback. If nothing was being recorded, as when no device was found, a playback
/// goes on.
void ProgramAudio::StopRecording() {
  const bool was_recording = audio.IsRecording();
  audio.StopRecording();
  if (was_recording) audio.StopPlayback();
}

void ProgramAudio::StopPlaybackOf(const std::filesystem::path& transcript) {
  if (!audio.IsPlaying()) return;
  const auto document = DocumentRegistry::Get().transcripts.FindOpen(transcript);
  if (!document) return;
  const SharedAudio* const shared = document->Find<SharedAudio>();
  if (std::ranges::count(ListRecordings(*document), audio.GetPlayFileName()) > 0 ||
      (shared && audio.GetPlayFileName() == shared->GetCachePath())) {
    audio.StopPlayback();
  }
}

void ProgramAudio::Look() {
  KeepKeyboard();
  if (PumpRest::IsOn()) return;
  FollowPlayback();
  StreamNewAudio();
  // The alerts are shown outside of the timer's call, since the timer would rest for as long as a
  // box is open.
  QMetaObject::invokeMethod(
      &timer_, [this] { ShowAlerts(); }, Qt::QueuedConnection);
}

/// A video opens a window of another program, but whoever watches it types here.
void ProgramAudio::KeepKeyboard() {
  if (QWidget* const active = QApplication::activeWindow()) {
    has_keyboard_ = active;
  } else if (const auto before = std::exchange(has_keyboard_, nullptr);
             before && audio.MayVideoHaveTakenKeyboard()) {
    before->activateWindow();
  }
}

void ProgramAudio::FollowPlayback() {
  if (!audio.IsPlaying() || frame_.router().IsRunning() || IsInTurn()) return;
  auto* const window = dynamic_cast<CEngChildFrame*>(frame_.windows().active());
  if (window && window->HasDocument() && window->active_view().hasFocus()) {
    listening.Follow(window->edit());
  }
}

void ProgramAudio::StreamNewAudio() {
  const CEngDoc* const live = audio.IsRecording() ? frame_.FindTranslatingDocument() : nullptr;
  if (!live || live->IsSessionGuest()) return;
  if (auto* const shared = live->Find<SharedAudio>()) {
    shared->StreamNewAudio(audio.GetRecordingName());
  }
}

void ProgramAudio::ShowAlerts() {
  const auto alert = shows_alert_ ? std::nullopt : audio.TakeAlert();
  if (!alert) return;
  if (alert->IsUnasked()) {
    notices_.Show(alert->id, ReadAlert(LoadResString(alert->id), alert->extra));
    return audio.OnAlertShown(alert->id);
  }
  shows_alert_ = true;
  ShowAlert(alert->id, Buttons::kOk, alert->extra);
  shows_alert_ = false;
}

}  // namespace quorvex
