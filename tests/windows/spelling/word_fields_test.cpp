#include "windows/kit/word_fields.h"

#include <QLineEdit>
#include <QMenu>

#include <gmock/gmock.h>

#include "core/language/words.h"
#include "dialog_ids/spelling.h"
#include "windows/frame/services/affix_chooser.h"
#include "windows/spelling/spell_error_dialog.h"
#include "windows/support/driver.h"
#include "windows/support/program_run.h"

namespace quorvex {
namespace {

class WordFields : public testing::Test, public AffixChooser {
 protected:
  WordFields() {
    run.StartAll();
    run.app.frame()->services().Replace<AffixChooser>(this);
    dialog.emplace(dlg::kViewDefinition);
    dialog->show();
  }
  QLineEdit& field() { return dialog->Control<QLineEdit>(dlg::view_definition::kWord); }
  std::string text() { return field().text().toStdString(); }
  void Control(Qt::Key key) { PressKey(&field(), key, Qt::ControlModifier); }
  std::string ChooseAffix(QWidget*) override { return "^ing"; }

  ProgramRun run;
  std::optional<CDialogExt> dialog;
};

TEST_F(WordFields, ReplaceFinishedWordsAndExchangeTheSlash) {
  GetUserSet().List(SettingsList::kAutoReplace) = {"teh=the"};
  GetUserSet().settings.edit.swap_question_and_slash = true;
  TypeText(&field(), "teh");
  PressKey(&field(), Qt::Key_Backspace);
  TypeText(&field(), "a teh tehran? teh/");
  EXPECT_EQ(text(), "tea the tehran/ the?");
}

TEST_F(WordFields, ReplaceNoWordInARule) {
  GetUserSet().List(SettingsList::kAutoReplace) = {"teh=the"};
  MarkAsHoldingRules(*field().window());
  TypeText(&field(), "teh ");
  EXPECT_EQ(text(), "teh ");
}

TEST_F(WordFields, ControlKeysChangeTheText) {
  const struct {
    const char* before;
    Qt::Key key;
    const char* after;
  } cases[] = {{"bill of sale", Qt::Key_K, "Bill of Sale"},
               {"Bill of Sale", Qt::Key_K, "BILL OF SALE"},
               {"BILL", Qt::Key_K, "bill"},
               {"", Qt::Key_N, "{}"},
               {"to make", Qt::Key_S, "to making"},
               {"fiance", Qt::Key_I, "fiancé"},
               {"protege", Qt::Key_I, "protégé"},
               {"a cafe", Qt::Key_I, "a cafe"}};
  for (const auto& c : cases) {
    field().setText(c.before);
    Control(c.key);
    EXPECT_EQ(text(), c.after);
  }
}

TEST_F(WordFields, FixTheWordAtTheCaret) {
  field().setText("well-recieved news");
  field().setCursorPosition(7);
  WhenOpen([](QDialog& shown) { TypeText(shown.focusWidget(), "1"); });
  Control(Qt::Key_F);
  EXPECT_EQ(text(), "well-received news");

  // The field passes the arrow keys on to the dialog, which chooses a suggestion with them.
  field().setText("beleive");
  WhenOpen([](QDialog& shown) {
    PressKey(shown.focusWidget(), Qt::Key_Down);
    PressKey(shown.focusWidget(), Qt::Key_Return);
  });
  Control(Qt::Key_F);
  EXPECT_EQ(text(), "believe");

  // Ignore and Add must use the word itself, whichever suggestion is selected.
  field().setText("beleive");
  for (const char* button : {"&Ignore", "&Add"}) {
    EXPECT_FALSE(SpellCheckWord("beleive"));
    WhenOpen([button](QDialog& shown) {
      PressKey(shown.focusWidget(), Qt::Key_Down);
      Press(shown, button);
    });
    Control(Qt::Key_F);
    EXPECT_EQ(text(), "beleive");
  }
  EXPECT_TRUE(SpellCheckWord("beleive"));
}

TEST_F(WordFields, MenuAndKeysChangeTheDialogsLook) {
  QContextMenuEvent event(QContextMenuEvent::Keyboard, {}, {});
  QApplication::sendEvent(&field(), &event);
  auto* menu = field().findChild<QMenu*>();
  ASSERT_NE(menu, nullptr);
  for (QAction* action : menu->findChildren<QAction*>()) {
    if (action->text().startsWith("Zoom &in")) action->trigger();
  }
  menu->close();
  EXPECT_EQ(dialog->saved_layout().zoom, 11000);
  Control(Qt::Key_O);
  EXPECT_NEAR(dialog->windowOpacity(), 0.5, 0.01);
  Control(Qt::Key_O);
  EXPECT_EQ(dialog->windowOpacity(), 1);
}

}  // namespace
}  // namespace quorvex
