#include "windows/audio/recording_dialog.h"

#include <algorithm>
#include <array>

#include "dialog_ids/audio.h"
#include "settings/user_set.h"
#include "windows/audio/sound_controls.h"

namespace quorvex {
namespace {

using namespace dlg::audio_recording;

// In the order of the dialog's choices.
constexpr std::array<std::pair<int, int>, 4> kCodecsAndBits{{{WaveFormat::kPcm, 8},
                                                             {WaveFormat::kPcm, 16},
                                                             {WaveFormat::kMuLaw, 8},
                                                             {WaveFormat::kALaw, 8}}};
constexpr std::array kRates{8000, 11025, 16000, 22050, 32000, 44100, 48000};

}  // namespace

CAudioCfgDlg::CAudioCfgDlg(const CMMThread& audio, QWidget* parent)
    : CDialogExt(dlg::kAudioRecording, parent),
      channels_(GetUserSet().settings.translation.audio_channels),
      devices_(MakeSoundSystem()->ListInputs()) {
  Bind(kAutoPause, GetUserSet().settings.translation.auto_pause);
  Bind(kAutoRestart, GetUserSet().settings.translation.auto_restart);
  SetItems(kDevice, DeviceRows(devices_));
  ShowChannels(0);
  OnUserChange(kChannels, [this] { ShowDevice(); });
  OnUserChange(kDevice, [this] {
    if (AudioChannel* const channel = GetSelected()) {
      channel->device = ChooseDevice(devices_, GetNumber(kDevice) - 1, DeviceKind::kMicrophone,
                                     GetUserSet().profile);
    }
    ShowChannels(GetNumber(kChannels));
  });
  OnClick(kAdd, [this] { AddChannel(); });
  OnClick(kDelete, [this] { DeleteChannel(); });
  OnClick(kCompression, [this] { SelectCompression(); });
  OnClick(kLevels, [] { OpenMixer(true); });
  EnableControl(kCompression, !audio.IsRecording());
}

void CAudioCfgDlg::accept() {
  GetUserSet().settings.translation.audio_channels = channels_;
  CDialogExt::accept();
}

AudioChannel* CAudioCfgDlg::GetSelected() {
  const int row = GetNumber(kChannels);
  return row >= 0 && row < std::ssize(channels_) ? &channels_[row] : nullptr;
}

/// The row of the microphone that this channel will be recorded with.
int CAudioCfgDlg::RowOfDevice(const AudioChannel& channel) const {
  return 1 + FindDevice(devices_, channel.device,
                        ReadDeviceNames(GetUserSet().profile, DeviceKind::kMicrophone));
}

void CAudioCfgDlg::ShowChannels(int selected) {
  const std::vector<QString> devices = DeviceRows(devices_);
  std::vector<QString> rows;
  for (const AudioChannel& channel : channels_) {
    rows.push_back(QString::number(rows.size() + 1) + ": " + devices[RowOfDevice(channel)] + ", " +
                   ToQt(WaveFormat::FromSetting(channel.format).ForRecording().Describe()));
  }
  SetItems(kChannels, rows);
  SetNumber(kChannels, std::min(std::max(selected, 0), static_cast<int>(rows.size()) - 1));
  EnableControl(kAdd, rows.size() < kAudioChannels);
  EnableControl(kDelete, rows.size() > 1);
  ShowDevice();
}

void CAudioCfgDlg::ShowDevice() {
  const AudioChannel* const channel = GetSelected();
  SetNumber(kDevice, channel ? RowOfDevice(*channel) : 0);
}

void CAudioCfgDlg::AddChannel() {
  channels_.emplace_back();
  ShowChannels(static_cast<int>(channels_.size()) - 1);
}

void CAudioCfgDlg::DeleteChannel() {
  if (!GetSelected()) return;
  const int row = GetNumber(kChannels);
  channels_.erase(channels_.begin() + row);
  ShowChannels(row);
}

void CAudioCfgDlg::SelectCompression() {
  if (!GetSelected()) return;
  AudioFormatDialog dialog(WaveFormat::FromSetting(GetSelected()->format).ForRecording(), this);
  if (!RunDialog(dialog) || !GetSelected()) return;
  GetSelected()->format = dialog.GetFormat().ToSetting();
  ShowChannels(GetNumber(kChannels));
}

AudioFormatDialog::AudioFormatDialog(const WaveFormat& format, QWidget* parent)
    : CDialogExt(dlg::kAudioFormat, parent) {
  using namespace dlg::audio_format;
  const auto codec = std::ranges::find(kCodecsAndBits, std::pair(format.codec, format.bits));
  const auto rate = std::lower_bound(kRates.begin(), kRates.end() - 1, format.rate);
  SetNumber(kCodec, static_cast<int>(codec - kCodecsAndBits.begin()));
  SetNumber(kRate, static_cast<int>(rate - kRates.begin()));
  SetNumber(kSides, format.channels - 1);
  const auto describe = [this] { SetText(kSummary, GetFormat().Describe()); };
  for (const int id : {kCodec, kRate, kSides}) OnChange(id, describe);
  describe();
}

WaveFormat AudioFormatDialog::GetFormat() const {
  using namespace dlg::audio_format;
  const auto [codec, bits] = kCodecsAndBits.at(GetNumber(kCodec));
  return WaveFormat::Plain(codec, bits, GetNumber(kSides) + 1, kRates.at(GetNumber(kRate)));
}

}  // namespace quorvex
