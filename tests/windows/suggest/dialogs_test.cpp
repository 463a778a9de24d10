#include <QSlider>

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include "dialog_ids/suggest.h"
#include "dictionary/dix_doc.h"
#include "settings/user_set.h"
#include "support/temp_folder.h"
#include "windows/suggest/additional_entries_dialog.h"
#include "windows/suggest/ardelis_dialog.h"
#include "windows/support/dialog_check.h"

namespace quorvex {
namespace {

class SuggestDialogs : public testing::Test {
 protected:
  CUserSet user;
  UserSetReplacement use_user{user};
};

TEST_F(SuggestDialogs, ASliderCountsAtOnceAndALaterCheckBoxWithOk) {
  using namespace dlg::ardelis_settings;
  CVQSetDlg dialog(nullptr);
  EXPECT_THAT(FindFaultsOnLaptop(dialog), testing::IsEmpty());
  dialog.SetChecked(kArdelis);
  dialog.Control<QSlider>(kOverall).setValue(40);
  dialog.Control<QAbstractButton>(kRequireUntran).click();
  EXPECT_EQ(dialog.GetText(kPercent), "40%");
  dialog.reject();
  EXPECT_EQ(user.settings.translation.ardelis_weight, 40);
  EXPECT_TRUE(user.settings.translation.use_ardelis);
  EXPECT_FALSE(user.settings.translation.ardelis_only_untranslates);
}

TEST_F(SuggestDialogs, OnlyChosenEntriesAreAdded) {
  using namespace dlg::additional_entries;
  const TempFolder folder;
  CDixDoc dictionary;
  ASSERT_TRUE(dictionary.OnOpenDocument(folder / "main.dix"));
  user.settings.translation.drag_keys = EncodeStenoText(kStandardLayout, "-GS");
  COthEntDlg dialog({EncodeStenoText(kStandardLayout, "KAT"), "Cat"}, dictionary, nullptr);
  EXPECT_THAT(FindFaultsOnLaptop(dialog), testing::IsEmpty());
  dialog.Control<QAbstractButton>(kMisstrokes).click();
  dialog.SetSelectedRows(kEntries, {1});
  dialog.accept();
  ASSERT_EQ(dialog.added().size(), 1u);
  EXPECT_EQ(dialog.added()[0].FormatListLine(), "KATS  =  Cat");
  EXPECT_EQ(dictionary.GetIndex().GetCount(), 1);
  EXPECT_TRUE(user.settings.edit.suggest_misstrokes);
}

}  // namespace
}  // namespace quorvex
