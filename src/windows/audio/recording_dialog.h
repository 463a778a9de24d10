#pragma once

#include <vector>

#include "audio/mm_thread.h"
#include "windows/kit/dialog_ext.h"

namespace quorvex {

/// The channels that are recorded, each with its microphone and format. Changes take effect with
/// OK, from the next recording on.
class CAudioCfgDlg : public CDialogExt {
 public:
  CAudioCfgDlg(const CMMThread& audio, QWidget* parent);
  void accept() override;

 private:
  AudioChannel* GetSelected();
  int RowOfDevice(const AudioChannel& channel) const;
  void ShowChannels(int selected);
  void ShowDevice();
  void AddChannel();
  void DeleteChannel();
  void SelectCompression();

  std::vector<AudioChannel> channels_;
  const std::vector<SoundDevice> devices_;
};

/// Chooses among the formats that can be recorded.
class AudioFormatDialog : public CDialogExt {
 public:
  AudioFormatDialog(const WaveFormat& format, QWidget* parent);
  WaveFormat GetFormat() const;
};

}  // namespace quorvex
