#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "settings/values/color_scheme.h"
#include "settings/values/text_box.h"
#include "windows/frame/services/services.h"

class QWidget;

namespace quorvex {

class CEngDoc;

/// The dialogs of other subjects that buttons of the settings pages open. A subject fills in its
/// own when its part is added. The page saves itself before, and applies and shows the settings
/// afterwards.
///
///   GetSettingsDialogs(frame.services()).by_lines = [](QWidget* parent) {
///     RunDialog(CByDlg(parent));
///   };
struct SettingsDialogs {
  /// Works on the user's settings.
  using Plain = std::function<void(QWidget* parent)>;

  Plain keyboard;
  Plain by_lines;
  Plain spell_options;
  Plain audio_playback;
  Plain audio_recording;
  Plain speech_options;
  Plain ardelis;
  Plain auto_brief;
  Plain default_speakers;
  Plain number_vocabulary;
  Plain view_toggles;
  Plain confluxa;
  /// True when a macro is about to run over transcripts: the sheet gets out of its way.
  std::function<bool(QWidget* parent)> macros;

  // These return false, or nothing, when cancelled. No document means the master format.
  std::function<bool(QWidget* parent, ColorScheme& scheme)> note_bar_options;
  std::function<std::optional<TextBoxLines>(QWidget* parent)> text_box;
  std::function<std::optional<int>(QWidget* parent, CEngDoc* document,
                                   const std::string& format_name, int label)>
      labels;

  std::function<void(QWidget* parent, PghFormatData& format)> tab_stops;
  std::function<void(QWidget* parent, std::vector<FontEntry>& fonts, bool is_master)> font_table;
  std::function<void(QWidget* parent, CEngDoc* document, PageLayout& layout,
                     std::vector<FontEntry>& fonts)>
      timecodes;
};

/// Made for whoever asks first.
inline SettingsDialogs& GetSettingsDialogs(Services& services) {
  if (auto* dialogs = FindService<SettingsDialogs>()) return *dialogs;
  auto& dialogs = services.Keep<SettingsDialogs>();
  services.Offer<SettingsDialogs>(dialogs);
  return dialogs;
}

}  // namespace quorvex
