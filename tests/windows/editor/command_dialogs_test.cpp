#include <QListWidget>

#include <gmock/gmock.h>

#include "dialog_ids/choosers.h"
#include "dialog_ids/edit_commands.h"
#include "dialog_ids/editor_bars.h"
#include "document/search/search_scan.h"
#include "editor/edit_session.h"
#include "support/scripted_prompts.h"
#include "windows/editor/find/find_dialog.h"
#include "windows/editor/find/scan_dialog.h"
#include "windows/editor/numbers/number_dialog.h"
#include "windows/editor/numbers/vocabulary_dialog.h"
#include "windows/editor/paragraphs/index_item_dialog.h"
#include "windows/editor/speakers/speaker_data_dialog.h"
#include "windows/kit/choosers/chars_dialog.h"
#include "windows/kit/choosers/time_date_dialog.h"
#include "windows/support/dialog_check.h"
#include "windows/support/driver.h"

namespace quorvex {
namespace {

TEST(FindDialog, FollowsWhatIsTypedAndLetsAScopeBeSwitchedOff) {
  using namespace dlg::find;
  FreshUser fresh;
  CEngDoc document;
  EditSession edit(document);
  CFindDlg dialog(edit, nullptr);
  TypeText(&dialog.Control(kText), "Smi*");
  EXPECT_TRUE(dialog.GetRequest().case_sensitive);
  EXPECT_EQ(dialog.GetRequest().place, WordPlace::kBeginning);
  auto& in_command = dialog.Control<QAbstractButton>(kInCommand);
  in_command.click();
  EXPECT_EQ(dialog.GetRequest().format, 1000);
  in_command.click();
  EXPECT_FALSE(in_command.isChecked());
  EXPECT_EQ(dialog.GetRequest().format, CFindObj::kAnyFormat);
  EXPECT_EQ(dialog.GetRequest().text, u"Smi*");
  dialog.SetText(kText, u"\u0141uk\\b");
  dialog.accept();
  EXPECT_EQ(CFindDlg(edit, nullptr).GetRequest().text, u"\u0141uk\\b");
}

TEST(ScanDialog, OffersTheLastKindsAndTakesPlainLetters) {
  FreshUser fresh;
  CScanDlg dialog(kScanUntranslated | kScanFields | kScanBackward, nullptr);
  dialog.show();
  dialog.FocusControl(dlg::scan_for::kTranslated);
  EXPECT_TRUE(dialog.IsChecked(dlg::scan_for::kUntranslate));
  TypeText(&dialog.Control(dlg::scan_for::kTranslated), "y");
  dialog.accept();
  EXPECT_EQ(dialog.flags, kScanUntranslated | 1 << kTypedText);
}

TEST(SpeakerData, TakesNamesThatOnlyLabelsCanHold) {
  FreshUser fresh;
  ScriptedPrompts prompts;
  CSpeakerDataDlg dialog({.current = "MR. DVORAK"}, false, nullptr);
  dialog.SetText(dlg::speaker_data::kCurrent, u"MR. DVOŁAK");
  dialog.accept();
  EXPECT_EQ(dialog.result(), QDialog::Accepted);
  EXPECT_EQ(dialog.GetCurrentName(), u"MR. DVOŁAK");
}

TEST(IndexItem, IsOfferedUnderTheLastNameWithAPageNumber) {
  using namespace dlg::index_item;
  FreshUser fresh;
  CEngDoc document;
  EditSession edit(document);
  const auto add = [&](const char16_t* name, const char16_t* location) {
    CIndexDlg dialog(edit, nullptr);
    dialog.SetText(kName, name);
    if (location) dialog.SetText(kLocation, location);
    dialog.accept();
    return dialog.item.location;
  };
  CIndexDlg built(edit, nullptr);
  for (int i = 0; i < 2; ++i) built.Control<QAbstractButton>(kAdd).click();
  EXPECT_EQ(built.GetWideText(kLocation), u"{TN:1}{P}{TN:1}{P}") << "in place of the usual one";
  EXPECT_EQ(add(u"\u015AWIADKOWIE", nullptr), u"{TR:4}{P}");
  EXPECT_EQ(add(u"\u015AWIADKOWIE", u"{TR:3}{P}"), u"{TR:3}{P}");
  EXPECT_EQ(add(u"\u015AWIADKOWIE", u""), u"") << "a heading";
  CIndexDlg next(edit, nullptr);
  EXPECT_EQ(next.item.name, u"\u015AWIADKOWIE") << "with all its letters";
  EXPECT_EQ(next.item.location, u"{TR:3}{P}");
  next.show();
  QApplication::processEvents();
  TypeText(next.focusWidget(), "X");
  EXPECT_EQ(next.GetText(kName), "X") << "typing replaces the last name";
}

TEST(CharsDialog, PicksByLetterAndDigit) {
  FreshUser fresh;
  CCharsDlg dialog("Courier New");
  QWidget& pick = dialog.Control(dlg::special_characters::kPick);
  TypeText(&pick, "e3");
  EXPECT_EQ(dialog.GetCharacter(), u'\u00EA');
  PressKey(&pick, Qt::Key_Down);
  PressKey(&pick, Qt::Key_Down);
  dialog.SetChecked(dlg::special_characters::kNormal);
  EXPECT_EQ(dialog.GetCharacter(), u' ') << "no code gets into the text";
}

TEST(TimeDateDialog, WritesPresetsAlsoInLateYears) {
  using namespace dlg::time_date;
  FreshUser fresh;
  CTimeDateDlg dialog(0);
  for (const auto& [id, value] :
       {std::pair{kYear, 2031}, {kMonth, 2}, {kDay, 22}, {kHour, 14}, {kMinute, 5}}) {
    dialog.SetNumber(id, value);
  }
  dialog.SetNumber(kPresets, 11);
  EXPECT_EQ(dialog.GetOutput(), "February 22nd, 2031");
  dialog.SetNumber(kPresets, 2);
  EXPECT_EQ(dialog.GetOutput(), "2:05 PM");
  EXPECT_THAT(FindFaultsOnLaptop(dialog), testing::IsEmpty());
  const ScriptedPrompts prompts;
  dialog.SetNumber(kDay, 30);
  EXPECT_FALSE(dialog.CheckValues());
}

TEST(NumberDialogs, TheVocabularyIsInForceAfterOk) {
  FreshUser fresh;
  const NumberRules before = fresh.user.settings.numbers;
  CNumVocDlg vocabulary(nullptr);
  using namespace dlg::number_vocabulary;
  EXPECT_EQ(vocabulary.Control<QListWidget>(kValues).count(), NumberRules::kWords);
  vocabulary.SetNumber(kValues, 7);
  TypeText(&vocabulary.Control(kWord), "x");
  vocabulary.accept();
  EXPECT_EQ(fresh.user.settings.numbers.currencies, before.currencies);
  EXPECT_EQ(fresh.user.settings.numbers.ordinal_suffixes, before.ordinal_suffixes);

  CNumDlg number("7", nullptr);
  number.Control<QAbstractButton>(dlg::convert_number::kStyle).click();
  EXPECT_EQ(number.GetText(dlg::convert_number::kOutput), "sevenx");
  fresh.user.settings.numbers.words = before.words;
  fresh.user.RebuildDerived();
}

}  // namespace
}  // namespace quorvex
