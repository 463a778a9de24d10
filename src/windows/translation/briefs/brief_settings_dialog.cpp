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
  Bind(kSuggest, settings.ab_suggest);
  Bind(kOccurrences, settings.min_brief_occ);
  Bind(kRequireAccept, settings.ab_accept);
  Bind(kMark, settings.ab_mark);
  Bind(kArchive, settings.ab_archive);
  Bind(kNumbers, settings.ab_numbers);
  Bind(kBuiltIn, settings.ab_use_qz);
  Bind(kFewestKeys, settings.ab_min_keys);
  Bind(kMostWords, settings.max_brief_words);
  Bind(kLeastSavings, settings.ab_min_rem_savings);
  Bind(kPopUp, settings.ab_pop);
  Bind(kInfo, settings.ab_info);
  Bind(kPhonetic, settings.ab_phonetic);
  Bind(kReminders, settings.ab_reminders);
  Bind(kRequests, settings.ab_requests);
  Bind(kSuggestions, settings.ab_suggestions);
  Bind(kWidth, settings.ab_width);

  OnClick(kFont, [this, &settings] {
    if (const auto font = ChooseFont(this, settings.brief_wnd_font))
      settings.brief_wnd_font = *font;
  });
  OnClick(kIneligible, [] { GetUserSet().EditList(SettingsList::kABCommon); });
  OnClick(kTheory, [] { GetUserSet().EditList(SettingsList::kABTheory); });
}

}  // namespace quorvex
