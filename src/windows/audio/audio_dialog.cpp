#include "windows/audio/audio_dialog.h"

#include <QSlider>

#include "audio/transcript/timecodes.h"
#include "dialog_ids/audio.h"
#include "document/eng_doc.h"
#include "editor/listening/listening.h"
#include "settings/user_set.h"
#include "windows/audio/sound_controls.h"
#include "windows/audio/timecode_setup_dialog.h"

namespace quorvex {
namespace {

using namespace dlg::audio_playback;

TranslationSettings& Settings() { return GetUserSet().settings.translation; }

}  // namespace

CAudioDlg::CAudioDlg(CMMThread& audio, const CDocHandle* at, QWidget* parent)
    : CDialogExt(dlg::kAudioPlayback, parent),
      audio_(audio),
      devices_(MakeSoundSystem()->ListOutputs()) {
  audio_.StopPlayback();
  if (at) at_.emplace(*at);
  SetItems(kDevice, DeviceRows(devices_));
  shown_device_ = 1 + FindDevice(devices_, Settings().play_device,
                                 ReadDeviceNames(GetUserSet().profile, DeviceKind::kLoudspeaker));
  Bind(
      [this] {
        SetNumber(kDevice, shown_device_);
        SetNumber(kChannel, std::clamp(Settings().play_channel, 0, kAudioChannels));
        SetChecked(kAuto, Settings().auto_channel);
      },
      [this] { StoreRoute(); });
  Bind(kSpeed, Settings().play_speed);
  Bind(kThreshold, Settings().volume_threshold);
  Bind(kPlayOnExit, Settings().play_on_exit);
  Bind(kMoveCursor, Settings().play_progress);
  TieToSlider(kSpeed, kSpeedSlider);
  TieToSlider(kThreshold, kThresholdSlider);

  OnClick(kPlay, [this] { PlayAsSet(GetAudioPosition(*at_)); });
  OnClick(kCleanPlay, [this] { Play(GetAudioPosition(*at_), kNormalSpeed, 0); });
  OnClick(kStop, [this] { audio_.StopPlayback(); });
  OnClick(kTimecodes, [this] { SetUpTimecodes(); });
  OnClick(kLevels, [] { OpenMixer(false); });
  for (const int id : {kPlay, kCleanPlay, kTimecodes}) EnableControl(id, at != nullptr);
}

/// Ties a number field to a slider, so that each follows the other. A change is heard at once.
void CAudioDlg::TieToSlider(int number, int slider) {
  constexpr int kTick = 10;
  Control<QSlider>(slider).setTickInterval(kTick);
  Control<QSlider>(slider).setTickPosition(QSlider::TicksBelow);
  SetNumber(slider, GetNumber(number));
  for (const auto& ids : {std::pair(number, slider), std::pair(slider, number)}) {
    OnUserChange(ids.first, [this, ids] {
      SetNumber(ids.second, GetNumber(ids.first));
      const auto heard = audio_.GetPlayPosition();
      if (plays_as_set_ && audio_.IsPlaying() && heard) PlayAsSet(*heard);
    });
  }
}

void CAudioDlg::StoreRoute() {
  // Unless the user has chosen another row, the setting stays: its device may only be unplugged at
  // present.
  if (const int row = GetNumber(kDevice); std::exchange(shown_device_, row) != row) {
    Settings().play_device =
        ChooseDevice(devices_, row - 1, DeviceKind::kLoudspeaker, GetUserSet().profile);
  }
  Settings().play_channel = GetNumber(kChannel);
  Settings().auto_channel = IsChecked(kAuto);
}

void CAudioDlg::Play(std::int64_t position, int speed, int threshold) {
  StoreRoute();
  PlayTranscript(audio_, *at_, position, speed, threshold);
  SetNumber(kChannel, Settings().play_channel);
  plays_as_set_ = false;
}

void CAudioDlg::PlayAsSet(std::int64_t position) {
  Play(position, GetNumber(kSpeed), GetNumber(kThreshold));
  plays_as_set_ = true;
}

void CAudioDlg::SetUpTimecodes() {
  CEngDoc& document = at_->GetDocument();
  PageLayout layout = document.header().layout;
  std::vector<FontEntry> fonts = document.header().fonts;
  RunDialog(CTCSetDlg(layout, fonts, audio_, &*at_, this));
  if (layout == document.header().layout && fonts == document.header().fonts) return;
  TranscriptHeader& header = document.EditHeader();
  header.layout = layout;
  header.fonts = fonts;
  document.SyncSession();
  document.UpdateAllViews(UpdateHint::kFonts);
}

}  // namespace quorvex
