#include "windows/audio/sound_controls.h"

#include <QProcess>
#include <QStandardPaths>

#include "core/prompts.h"
#include "string_ids/audio.h"
#include "windows/kit/qt_text.h"

namespace quorvex {

std::vector<QString> DeviceRows(const std::vector<SoundDevice>& devices) {
  std::vector<QString> rows{"(default)"};
  for (const SoundDevice& device : devices) {
    rows.push_back(device.label.empty() ? "(error)" : Utf8ToQt(device.label));
  }
  return rows;
}

void OpenMixer(bool for_recording) {
  const QString tab = for_recording ? "--tab=4" : "--tab=3";
  const QStringList mixers[] = {{"pavucontrol", tab},
                                {"pavucontrol-qt", tab},
                                {"gnome-control-center", "sound"},
                                {"systemsettings", "kcm_pulseaudio"},
                                {"mate-volume-control"}};
  for (const QStringList& mixer : mixers) {
    const QString program = QStandardPaths::findExecutable(mixer.first());
    if (!program.isEmpty() && QProcess::startDetached(program, mixer.mid(1))) return;
  }
  ShowAlert(str::kNoMixer);
}

}  // namespace quorvex
