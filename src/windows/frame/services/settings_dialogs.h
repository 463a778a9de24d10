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

/// Dialogs of other subjects that are opened by buttons on the settings pages. Each subject sets
/// its own when its part is added. The page saves its values before the call, and afterwards
/// applies and shows the settings.
///
///   GetSettingsDialogs(frame.services()).by_lines = [](QWidget* parent) {
///     RunDialog(CByDlg(parent));
///   };
struct SettingsDialogs {
  /// A dialog that changes the user's settings.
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
  /// Returns true when a macro is about to run on transcripts, for which the settings sheet has to
  /// close.
  std::function<bool(QWidget* parent)> macros;

  // These return false or nothing when cancelled. Without a document they work on the master
  // format.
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

/// Where subjects set their dialogs. The object is made at the first call.
inline SettingsDialogs& GetSettingsDialogs(Services& services) {
  if (auto* dialogs = FindService<SettingsDialogs>()) return *dialogs;
  auto& dialogs = services.Keep<SettingsDialogs>();
  services.Offer<SettingsDialogs>(dialogs);
  return dialogs;
}

}  // namespace quorvex
