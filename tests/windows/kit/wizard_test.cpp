#include "windows/kit/wizard.h"

#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPushButton>
#include <fstream>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "core/prompts.h"
#include "dialog_ids/kit.h"
#include "string_ids/core.h"
#include "string_ids/jobs.h"
#include "support/scripted_prompts.h"
#include "support/temp_folder.h"
#include "windows/kit/new_user_wizard.h"
#include "windows/support/driver.h"

namespace quorvex {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

TEST(WizardPage, IsReadFromItsText) {
  const WizardPage page = ReadWizardPage("Which?|M||second");
  EXPECT_EQ(page.prompt, "Which?");
  EXPECT_EQ(page.kind, 'M');
  EXPECT_THAT(page.items, ElementsAre("", "second"));
  EXPECT_EQ(ReadWizardPage("").kind, 0);
}

TEST(Wizard, KeepsWhatWasChosenAndMovedThroughBackAndNext) {
  struct Chooser : CWizDlg {
    Chooser() : CWizDlg(str::kRestoreWizard) {}
    void ExchangePage() override {
      if (page == last_page) ExchangeNames({"a", "b", "c"}, chosen);
    }
    std::vector<std::string> chosen{"a", "b"};
  };
  const FreshUser fresh;
  Chooser wizard;
  wizard.show();
  Press(wizard, "&Next >>");
  PressKey(&wizard.Control(dlg::wizard::kMultiList), Qt::Key_End, Qt::ControlModifier);
  Press(wizard, "<< &Back");
  Press(wizard, "&Next >>");
  Press(wizard, "&Finish");
  EXPECT_THAT(wizard.chosen, ElementsAre("b", "a"));
}

TEST(NewUser, IsOfferedShortNames) {
  struct {
    const char* full_name;
    std::array<std::string, 3> offers;
  } cases[] = {
      {"John Smith", {"John", "JohnS", "JSmith"}},
      {"Anne Marie Smith", {"Anne", "AnneM", "AMarie S"}},
      {"A B", {"A", "AB", "AB"}},
      {"Christopher Featherstone", {"Christop", "ChristoF", "CFeather"}},
  };
  for (const auto& c : cases) EXPECT_EQ(OfferShortNames(c.full_name), c.offers) << c.full_name;
}

/// The first start of the program: the folder is empty, the user enters a name and presses Enter a
/// few times, and can then write.
struct FirstStart : testing::Test {
  FirstStart() { ConnectUserDialogs(user); }

  SystemPlaces Places() {
    return {.program = folder.path() / "program",
            .documents = folder.path() / "documents",
            .desktop = folder.path() / "desktop",
            .profile = folder.path() / "config/profile.ini"};
  }

  TempFolder folder;
  CUserSet user{Places()};
  UserSetReplacement use{user};
  ScriptedPrompts answers;
};

TEST_F(FirstStart, ANameAndEnterMakeAUser) {
  WhenOpen([&](QDialog& wizard) {
    const auto type = [&](const char* text) {
      auto* field = dynamic_cast<QLineEdit*>(wizard.focusWidget());
      ASSERT_TRUE(field) << "the field has the keyboard";
      field->selectAll();
      TypeText(field, text);
    };
    const auto enter = [&] { PressKey(wizard.focusWidget(), Qt::Key_Return); };
    type("John Sm/th");
    enter();
    EXPECT_THAT(answers.Asked(), ElementsAre(str::kInvalidCharacters));
    type("John Smith");
    enter();
    PressKey(wizard.focusWidget(), Qt::Key_Down);
    PressKey(wizard.focusWidget(), Qt::Key_Down);  // chooses "JohnS"
    enter();
    if (wizard.isVisible()) {
      ADD_FAILURE() << "the third page is only for a name of one's own";
      wizard.reject();
    }
  });
  ASSERT_TRUE(user.CreateOrPickUser());
  EXPECT_EQ(user.settings.general.user_name, "John Smith");
  EXPECT_EQ(user.user_file().filename(), "JohnS.ini");
  EXPECT_TRUE(std::filesystem::exists(user.user_file()));
  EXPECT_LT(user.settings.display.scheme.zoom, 100) << "this screen is too narrow for whole lines";
}

TEST_F(FirstStart, ANameThatIsTakenIsAskedForAgain) {
  ASSERT_TRUE(user.CreateUser("John Smith", "John"));
  CWizNewUser wizard;
  wizard.show();
  TypeText(wizard.focusWidget(), "John Miller");
  Press(wizard, "&Next >>");
  Press(wizard, "John");
  Press(wizard, "&Next >>");
  EXPECT_THAT(answers.questions().back().text, HasSubstr("already used"));
  ASSERT_TRUE(wizard.isVisible());
  Press(wizard, "JMiller");
  Press(wizard, "&Next >>");
  EXPECT_FALSE(wizard.isVisible());
  EXPECT_EQ(wizard.short_name, "JMiller");
}

TEST_F(FirstStart, CancelMakesNothing) {
  WhenOpen([](QDialog& wizard) { PressKey(&wizard, Qt::Key_Escape); });
  EXPECT_FALSE(user.CreateOrPickUser());
  EXPECT_FALSE(user.UserLoaded());
}

TEST_F(FirstStart, SeveralUsersAreOffered) {
  ASSERT_TRUE(user.CreateUser("John Smith", "john"));
  ASSERT_TRUE(user.CreateUser("Jane Jones", "jane"));
  std::ofstream(user.user_file().parent_path() / "old (v3).ini") << "x";
  WhenOpen([](QDialog& dialog) {
    auto* list = dynamic_cast<QListWidget*>(dialog.focusWidget());
    ASSERT_TRUE(list);
    EXPECT_EQ(list->count(), 2);
    EXPECT_EQ(list->currentItem()->text(), "jane") << "the one who worked last";
    PressKey(list, Qt::Key_Down);
    PressKey(list, Qt::Key_Return);
  });
  ASSERT_TRUE(user.OpenUser(CUserSet::kOfferUsers));
  EXPECT_EQ(user.settings.general.user_name, "John Smith");
}

/// A wizard whose first page has a long list and isn't the last one.
class ListWizard : public CWizDlg {
 public:
  ListWizard() : CWizDlg(7000) {}

 protected:
  void ExchangePage() override { values.more_items = {"a", "b", "c"}; }
};

TEST(Wizard, RowsOfTheListOfManyCanBeMovedAndTakenAllAtOnce) {
  FreshUser fresh;
  ListWizard wizard;
  auto& list = wizard.Control<QListWidget>(dlg::wizard::kMultiList);
  wizard.SetItems(dlg::wizard::kMultiList, {"a", "b", "c"});
  list.setCurrentRow(0, QItemSelectionModel::NoUpdate);
  PressKey(&list, Qt::Key_End, Qt::ControlModifier);
  EXPECT_EQ(list.item(0)->text() + list.item(1)->text() + list.item(2)->text(), "cba");
  EXPECT_EQ(list.currentRow(), 2);
  list.item(1)->setSelected(true);
  auto& all = wizard.Control<QPushButton>(dlg::wizard::kSelectAll);
  all.click();
  EXPECT_TRUE(list.selectedItems().isEmpty());
  all.click();
  EXPECT_EQ(list.selectedItems().size(), 3);
}

TEST(Wizard, TypingANameChoosesNoFileOnTheWay) {
  FreshUser fresh;
  ListWizard wizard;
  auto& list = wizard.Control<QListWidget>(dlg::wizard::kMultiList);
  wizard.SetItems(dlg::wizard::kMultiList, {"Able", "Sand", "Smith"});
  list.setCurrentRow(0, QItemSelectionModel::NoUpdate);
  for (const char* letter : {"s", "m"}) list.keyboardSearch(letter);
  PressKey(&list, Qt::Key_Space);
  EXPECT_EQ(list.selectedItems(), QList{list.item(2)});
}

}  // namespace
}  // namespace quorvex
