#include "windows/rules/rules_part.h"

#include <QApplication>

#include "settings/files/unsaved_settings.h"
#include "settings/user_set.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/services/affix_chooser.h"
#include "windows/rules/pre_suf_dialog.h"
#include "windows/rules/prog_dialog.h"

namespace quorvex {
namespace {

class AffixShortcutChooser final : public AffixChooser {
 public:
  std::string ChooseAffix(QWidget* parent) override {
    StringList& shortcuts = GetUserSet().settings.type_pre_suf;
    const StringList before = shortcuts;
    CPreSufDlg dialog(shortcuts, parent);
    const bool is_chosen = RunDialog(dialog);
    if (shortcuts != before) KeepUnsavedSettings(GetUserSet());
    return is_chosen ? dialog.affix : std::string();
  }
};

}  // namespace

void AddRulesPart(CMainFrame& frame) {
  frame.services().Offer<AffixChooser>(frame.services().Keep<AffixShortcutChooser>());
  GetUserSet().hooks.edit_text = [&frame](SettingsList list,
                                          const std::string& text) -> std::optional<std::string> {
    QWidget* opener = QApplication::activeModalWidget();
    CProgDlg editor(list, text, opener ? opener : &frame);
    if (!RunDialog(editor)) return {};
    return editor.RuleText();
  };
}

}  // namespace quorvex
