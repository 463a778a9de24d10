#include "windows/rules/rules_part.h"

#include <QApplication>

#include "settings/user_set.h"
#include "windows/frame/main_frame.h"
#include "windows/frame/services/affix_chooser.h"
#include "windows/rules/pre_suf_dialog.h"
#include "windows/rules/prog_dialog.h"

namespace quorvex {
namespace {

class AffixShortcutChooser final : public AffixChooser {
 public:
  explicit AffixShortcutChooser(CMainFrame& frame) : frame_(frame) {}

  std::string ChooseAffix(QWidget* parent) override {
    StringList& shortcuts = GetUserSet().settings.type_pre_suf;
    const StringList before = shortcuts;
    CPreSufDlg dialog(shortcuts, parent);
    const bool is_chosen = RunDialog(dialog);
    if (shortcuts != before) frame_.ApplySettings();
    return is_chosen ? dialog.affix : std::string();
  }

 private:
  CMainFrame& frame_;
};

}  // namespace

void AddRulesPart(CMainFrame& frame) {
  frame.services().Offer<AffixChooser>(frame.services().Keep<AffixShortcutChooser>(frame));
  GetUserSet().hooks.edit_text = [&frame](SettingsList list,
                                          const std::string& text) -> std::optional<std::string> {
    QWidget* opener = QApplication::activeModalWidget();
    CProgDlg editor(list, text, opener ? opener : &frame);
    if (!RunDialog(editor)) return {};
    return editor.RuleText();
  };
}

}  // namespace quorvex
