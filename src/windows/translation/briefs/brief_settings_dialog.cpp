#include "windows/translation/briefs/brief_settings_dialog.h"

#include "command_ids.h"
#include "dialog_ids/globals.h"
#include "settings/user_set.h"
#include "windows/kit/font_picker.h"

namespace quorvex {

using namespace dlg::brief_settings;

CABSetDlg::CABSetDlg(QWidget* parent) : CDialogExt(dlg::kBriefSettings, parent) {
  SetCaptionIcon(cmd::kBriefSettings);
  TranslationSettings& settings = GetUserSet().settings.translation;
  Bind(kSuggest, settings.suggest_briefs);
  Bind(kOccurrences, settings.brief_min_occurrences);
  Bind(kRequireAccept, settings.briefs_need_consent);
  Bind(kMark, settings.mark_briefs);
  Bind(kArchive, settings.keep_briefs);
  Bind(kNumbers, settings.briefs_with_numbers);
  Bind(kBuiltIn, settings.use_built_in_briefs);
  Bind(kFewestKeys, settings.brief_min_keys);
  Bind(kMostWords, settings.brief_max_words);
  Bind(kLeastSavings, settings.brief_min_savings);
  Bind(kPopUp, settings.pop_up_briefs);
  Bind(kInfo, settings.show_briefs);
  Bind(kPhonetic, settings.phonetic_briefs);
  Bind(kReminders, settings.brief_reminders);
  Bind(kRequests, settings.brief_requests);
  Bind(kSuggestions, settings.brief_suggestions);
  Bind(kWidth, settings.brief_width);

  OnClick(kFont, [this, &settings] {
    if (const auto font = ChooseFont(this, settings.brief_window_font))
      settings.brief_window_font = *font;
  });
  OnClick(kIneligible, [] { GetUserSet().EditList(SettingsList::kABCommon); });
  OnClick(kTheory, [] { GetUserSet().EditList(SettingsList::kABTheory); });
}

}  // namespace quorvex
