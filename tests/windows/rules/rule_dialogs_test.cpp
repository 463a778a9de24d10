
#include <gmock/gmock.h>

#include "dialog_ids/rules.h"
#include "settings/user_settings.h"
#include "string_ids/core.h"
#include "string_ids/editor.h"
#include "support/scripted_prompts.h"
#include "windows/rules/meta_page.h"
#include "windows/rules/pre_suf_dialog.h"
#include "windows/rules/prog_dialog.h"
#include "windows/rules/spelling_pages.h"
#include "windows/rules/steno_pages.h"
#include "windows/support/driver.h"

namespace quorvex {
namespace {

class RuleDialogs : public testing::Test {
 protected:
  FreshUser fresh;
  ScriptedPrompts prompts;
};

template <class Page>
void ExpectUnchangedByOk(const StringList& lines, std::string_view may_gain = {}) {
  ASSERT_FALSE(lines.empty());
  for (const std::string& line : lines) {
    Page page(line, nullptr);
    page.accept();
    EXPECT_THAT(page.Line(), testing::AnyOf(line, line + std::string(may_gain)));
  }
}

TEST_F(RuleDialogs, LeaveEveryLineOfANewUserAsItIs) {
  const RuleLists lists = DefaultSettings().lists;
  ExpectUnchangedByOk<CProgMetaDlg>(lists[SettingsList::kEntryFormat]);
  ExpectUnchangedByOk<CProgPhonDlg>(lists[SettingsList::kPhonetic], "|");
  ExpectUnchangedByOk<CProgPreSufDlg>(lists[SettingsList::kPreSuf]);
  ExpectUnchangedByOk<CProgIntPreSufDlg>(lists[SettingsList::kOnestroke], ",");
}

TEST_F(RuleDialogs, AnEditedRowKeepsACommandThatTheListLacksAndRowsMove) {
  using namespace dlg::meta_rule;
  CProgMetaDlg page(R"({X}={/"a/?RDO}{/?PGD/<})", nullptr);
  TypeText(&page.Control(kText), "/b");
  page.Control<QPushButton>(kMoveDown).click();
  page.Control<QPushButton>(kAdd).click();
  TypeText(&page.Control(kText), "{.}");
  page.accept();
  EXPECT_EQ(page.Line(), R"({X}={/?PGD/<}{/"a_/b/?RDO}{.})");
}

TEST_F(RuleDialogs, VariationsFollowTheirControls) {
  using namespace dlg::affix_definition;
  CProgPreSufDlg page("^ing=^,&", nullptr);
  page.Control<QAbstractButton>(kAnyOf).click();
  TypeText(&page.Control(kConditionText), "e");
  page.Control<QPushButton>(kAdd).click();
  page.Control<QAbstractButton>(kDouble).click();
  TypeText(&page.Control(kInserted), "k");
  page.accept();
  EXPECT_EQ(page.Line(), "^ing=^[e],&,&k");
}

TEST_F(RuleDialogs, TheEditorFindsAddsAndModifiesAndAsksBeforeItDropsThat) {
  using namespace dlg::programming_editor;
  CProgDlg editor(SettingsList::kAutoReplace, "a=one\r\nb=one=1\r\n", nullptr);
  editor.show();
  const auto edit_line = [&](int button, const char* original) {
    WhenOpen([original](QDialog& page) {
      dynamic_cast<CDialogExt&>(page).SetText(dlg::text_substitution::kOriginal, original);
      page.accept();
    });
    editor.Control<QPushButton>(button).click();
  };
  prompts.Enter(str::kTypeWhatToFind, {"one"});
  editor.Control<QPushButton>(kFind).click();
  editor.Control<QPushButton>(kFind).click();
  edit_line(kModify, "c");
  edit_line(kAdd, "new");
  EXPECT_EQ(editor.RuleText(), "a=one\nnew=\nc=one=1\n");

  prompts.Answer(str::kCancelWithoutSaving, {Answer::kNo, Answer::kYes});
  editor.reject();
  EXPECT_TRUE(editor.isVisible());
  editor.reject();
  EXPECT_FALSE(editor.isVisible());
}

TEST_F(RuleDialogs, ALetterPicksItsAffixAtOnce) {
  StringList shortcuts = {"s:^s", "R:re^"};
  CPreSufDlg dialog(shortcuts, nullptr);
  TypeText(&dialog.Control(dlg::affix_shortcuts::kLines), "r");
  EXPECT_EQ(dialog.result(), QDialog::Accepted);
  EXPECT_EQ(dialog.affix, "re^");
}

}  // namespace
}  // namespace quorvex
