#include "windows/suggest/ardelis_dialog.h"

#include "core/text/strings.h"
#include "dialog_ids/suggest.h"
#include "settings/user_set.h"
#include "translation/ardelis/ardelis.h"
#include "windows/frame/main_frame.h"
#include "windows/writers/strokes/enter_steno_dialog.h"

namespace quorvex {

using namespace dlg::ardelis_settings;

CVQSetDlg::CVQSetDlg(QWidget* parent) : CDialogExt(dlg::kArdelisSettings, parent) {
  TranslationSettings& settings = GetUserSet().settings.translation;
  Bind(kArdelis, settings.use_ardelis);
  Bind(kRequireUntran, settings.ardelis_only_untranslates);
  AddSlider(kOverall, settings.ardelis_weight);
  AddSlider(kMisstrokes, settings.misstroke_weight);
  AddSlider(kPhonetics, settings.phonetics_weight);
  OnUserChange(kRequireUntran, [this] { ShowSample(); });
  OnClick(kTestSteno, [this] {
    if (auto strokes = AskForStrokes(this))
      SetTestStrokes(strokes->layout, std::move(strokes->keys));
  });
  for (const auto& [button, list] : {std::pair(kEditExceptions, SettingsList::kTranArdelis),
                                     std::pair(kEditPhonetics, SettingsList::kPhonetic)}) {
    OnClick(button, [this, list = list] {
      if (GetUserSet().EditList(list)) ShowSample();
    });
  }
  ShowSample();
}

void CVQSetDlg::SetTestStrokes(LayoutId layout, std::string keys) {
  test_.key = std::move(keys);
  test_.SetLayout(layout);
  ShowSample();
}

void CVQSetDlg::AddSlider(int id, int& setting) {
  SetNumber(id, setting);
  OnUserChange(id, [this, id, &setting] {
    StoreValues();
    setting = GetNumber(id);
    ShowSample();
  });
}

void CVQSetDlg::ShowSample() {
  CUserSet& user = GetUserSet();
  TranslationSettings& settings = user.settings.translation;
  SetText(kPercent, IntToString(settings.ardelis_weight) + '%');
  SetText(kTestStrokes, KeysToStenoText(test_.GetLayout(), test_.key, '\n'));
  // The sample is made with the check box as it is now. The setting is restored afterwards, since
  // Cancel may still drop the change.
  const bool stored = std::exchange(settings.ardelis_only_untranslates, IsChecked(kRequireUntran));
  const std::vector<std::string> report = ReportArdelisTest(test_, user, GetMainDictionary());
  settings.ardelis_only_untranslates = stored;
  SetText(kTestResults, JoinStrings(report, '\n'));
}

}  // namespace quorvex
