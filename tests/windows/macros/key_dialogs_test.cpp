#include <gmock/gmock.h>

#include "command_ids.h"
#include "dialog_ids/macros.h"
#include "string_ids/macros.h"
#include "support/scripted_prompts.h"
#include "windows/macros/key_command_dialog.h"
#include "windows/macros/key_def_dialog.h"
#include "windows/macros/macro_edit_dialog.h"
#include "windows/macros/macro_list_dialog.h"
#include "windows/macros/printed_lists.h"
#include "windows/support/driver.h"

namespace quorvex {
namespace {

using ::testing::ElementsAre;
using ::testing::IsEmpty;

void Click(CDialogExt& dialog, int button) { dialog.Control<QAbstractButton>(button).click(); }

TEST(MacroEditor, RecordsEveryKeyAndWantsAName) {
  FreshUser fresh;
  ScriptedPrompts prompts;
  CMacroEditDlg editor(CMacro::FromText("/10000/0/0041"));
  editor.show();
  for (const Qt::Key key : {Qt::Key_Return, Qt::Key_Escape, Qt::Key_Control, Qt::Key_Tab}) {
    PressKey(&editor.Control(dlg::macro_editor::kKeystrokes), key);
  }
  editor.accept();
  EXPECT_THAT(prompts.Asked(), ElementsAre(str::kMacroNeedsName));
  editor.SetText(dlg::macro_editor::kName, "Q/A");
  editor.accept();
  EXPECT_EQ(editor.macro.ToText(), "Q(Slash)A/10000/0/0041000D001B0009");
}

TEST(MacroList, LeavesNoKeyOfACancelledMacro) {
  FreshUser fresh;
  KeyboardSettings& keyboard = fresh.user.settings.keyboard;
  keyboard.standard_keys.clear();
  CMacroListDlg list;
  WhenOpen([&](QDialog& editor) {
    WhenOpen([](QDialog& shown) {
      PressKey(&dynamic_cast<CKeyCmdDlg&>(shown).Control(dlg::key_command::kKeystroke), Qt::Key_F9);
      shown.accept();
    });
    Press(editor, "Speed keys:");
    EXPECT_THAT(keyboard.standard_keys, ElementsAre(Accelerator{1, 0x78, 10000}));
    editor.reject();
  });
  Click(list, dlg::macros::kNew);
  EXPECT_THAT(keyboard.macros, IsEmpty());
  EXPECT_THAT(keyboard.standard_keys, IsEmpty());
}

TEST(KeyDefinitions, ChangeTheEntriesOfTheLinesThoughTheOrderDiffers) {
  namespace id = dlg::key_definitions;
  FreshUser fresh;
  fresh.user.settings.keyboard.letterkeys = true;
  auto& keys = fresh.user.Keys(KeyTable::kLetterkeys);
  keys = {{1, 'C', cmd::kCopy}, {1, 'A', cmd::kPrint}, {1, 'B', cmd::kCut}};
  CKeyDefDlg dialog;
  dialog.SetSelectedRows(id::kShortcuts, {0, 2});
  Click(dialog, id::kDelete);
  EXPECT_THAT(keys, ElementsAre(Accelerator{1, 'B', cmd::kCut}));

  WhenOpen([](QDialog& shown) {
    auto& choice = dynamic_cast<CKeyCmdDlg&>(shown).Control(dlg::key_command::kOtherKeys);
    PressKey(&choice, Qt::Key_End);
    shown.accept();
  });
  Click(dialog, id::kModify);
  EXPECT_THAT(keys, ElementsAre(Accelerator{0x1D, 0x6E, cmd::kCut}));
}

TEST(PrintedKeys, FillTwoColumnsBeforeTheNextPage) {
  PrintedPages pages;
  LayOutKeyTable("T", {"a", "b", "c", "d", "e"}, {.line_height = 100, .last_line = 200}, pages);
  LayOutKeyTable("U", {}, {.line_height = 100, .last_line = 200}, pages);
  QString printed;
  for (const auto& page : pages) {
    for (const PrintedLine& line : page) {
      printed += QString("%1@%2,%3 ").arg(line.text).arg(line.x).arg(line.y);
    }
    printed += "|";
  }
  EXPECT_EQ(printed.toStdString(), "T@0,0 a@0,200 b@5500,0 c@5500,100 d@5500,200 |e@0,0 |U@0,0 |");
}

}  // namespace
}  // namespace quorvex
