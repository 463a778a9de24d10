#include <QComboBox>
#include <map>

#include <gmock/gmock.h>

#include "command_ids.h"
#include "dialog_ids/strokes.h"
#include "string_ids/audio.h"
#include "windows/frame/command_router.h"
#include "windows/support/dialog_check.h"
#include "windows/support/driver.h"
#include "windows/support/program_run.h"
#include "windows/writers/strokes/enter_steno_dialog.h"
#include "windows/writers/strokes/steno_button.h"
#include "windows/writers/strokes/steno_key_layout_dialog.h"

namespace quorvex {
namespace {

using namespace dlg::enter_steno;

StenoOutline Steno(std::string_view text, LayoutId layout = kStandardLayout) {
  return {layout, EncodeStenoText(layout, text)};
}

StenoStroke Stroke(std::string_view text) {
  return {0, kStandardLayout, KeysAt(Steno(text).keys, 0)};
}

std::string TextOf(const std::optional<StenoOutline>& outline) {
  return outline ? KeysToStenoText(outline->layout, outline->keys) : "cancelled";
}

std::vector<CStenoButton*> KeysOf(QWidget& window) {
  std::vector<CStenoButton*> keys;
  for (auto* button : window.findChildren<QAbstractButton*>()) {
    auto* key = dynamic_cast<CStenoButton*>(button);
    if (key != nullptr && !key->isHidden()) keys.push_back(key);
  }
  return keys;
}

/// Clicks the first key that has this letter.
void ClickKey(QWidget& window, const QString& letter) {
  for (CStenoButton* key : KeysOf(window)) {
    if (key->text() == letter) return key->click();
  }
  ADD_FAILURE() << "There is no key " << letter.toStdString();
}

void Type(QDialog& dialog, const QString& text) { TypeText(dialog.focusWidget(), text); }
void Hit(QDialog& dialog, Qt::Key key, Qt::KeyboardModifiers modifiers = {}) {
  PressKey(dialog.focusWidget(), key, modifiers);
}

void ChooseLayout(QDialog& dialog, const QString& name) {
  auto& layouts = static_cast<CDialogExt&>(dialog).Control<QComboBox>(kLayout);
  layouts.setCurrentText(name);
  emit layouts.activated(layouts.currentIndex());
}

class StrokeDialogs : public testing::Test {
 protected:
  FreshUser fresh;
  TranslationSettings& settings = fresh.user.settings.translation;
};

TEST_F(StrokeDialogs, KeysClicksAndButtonsWorkOnTheSameStrokes) {
  settings.automark_stroke = Steno("PHARBG/PHARBG").keys;
  WhenOpen([&](QDialog& dialog) {
    EXPECT_TRUE(fresh.user.session.stroke_entry_open);
    Type(dialog, "s kw");
    ClickKey(dialog, "K");  // releases it
    ClickKey(dialog, "#");
    ClickKey(dialog, "0");  // the key "O" now shows its digit
    Press(dialog, "&Copy");
    Type(dialog, "z");
    Hit(dialog, Qt::Key_Up);
    Hit(dialog, Qt::Key_Insert);
    Press(dialog, "&Automark");
    Hit(dialog, Qt::Key_Delete);
    Press(dialog, "&Next Stroke");
    Press(dialog, "De&lete");
    Type(dialog, "e");
    Hit(dialog, Qt::Key_Backspace, Qt::ControlModifier);
    Hit(dialog, Qt::Key_Return);
  });
  EXPECT_EQ(TextOf(AskForStrokes(nullptr, Steno("KAT"))), "KATS/PHARBG/W0/W0Z/*");
  EXPECT_FALSE(fresh.user.session.stroke_entry_open);

  WhenOpen([](QDialog& dialog) { Hit(dialog, Qt::Key_Escape); });
  EXPECT_EQ(TextOf(AskForStrokes(nullptr, Steno("KAT"))), "cancelled");
  WhenOpen([](QDialog& dialog) {
    Type(dialog, "kat/tkog -t");
    Hit(dialog, Qt::Key_Return);
  });
  EXPECT_EQ(TextOf(AskForStrokes(nullptr)), "KAT/TKOG/-T");
  WhenOpen([](QDialog& dialog) { Type(dialog, "-t "); });
  EXPECT_EQ(TextOf(AskForStrokes(nullptr, StrokesWanted::kOne)), "-T") << "a blank ends it";
}

TEST_F(StrokeDialogs, TheKeyboardComesBackWhereItWasLeft) {
  const QRect left_at(40, 50, 300, 150);
  for (const bool again : {false, true}) {
    WhenOpen([&](QDialog& dialog) {
      auto& keyboard = *dialog.findChild<CStenoKeyLayoutDlg*>();
      QApplication::sendPostedEvents();
      EXPECT_TRUE(keyboard.isVisible());
      EXPECT_EQ(keyboard.geometry() == left_at, again);
      keyboard.setGeometry(left_at);
      Press(dialog, "OK");
    });
    EXPECT_EQ(TextOf(AskForStrokes(nullptr)), "");
  }
}

TEST_F(StrokeDialogs, FitsALaptopWithTheWidestLayout) {
  CEnterStenoDlg dialog(Steno("^KAT/TKOGZ", kExtendedLayout), StrokesWanted::kAny, nullptr);
  EXPECT_THAT(FindFaultsOnLaptop(dialog), testing::IsEmpty());
}

TEST_F(StrokeDialogs, SpeechIsEnteredAsWords) {
  ScriptedPrompts user;
  user.Enter(str::kTypeSpokenWords, {"your honor", std::nullopt, "sir"});
  EXPECT_EQ(AskForStrokes(nullptr, Steno("", kTextLayout)), Steno("your honor", kTextLayout));
  WhenOpen([](QDialog& dialog) {
    ChooseLayout(dialog, "Speech");
    EXPECT_TRUE(dialog.isVisible()) << "cancelled: back to the keys";
    ChooseLayout(dialog, "Speech");
  });
  EXPECT_EQ(AskForStrokes(nullptr), Steno("sir", kTextLayout));
}

TEST_F(StrokeDialogs, TheKeyboardMarksMissedAndWrongKeys) {
  CStenoKeyLayoutDlg keyboard(nullptr);
  keyboard.SetReadOnly(true);
  keyboard.SetExpectedStroke(Stroke("KA"));
  keyboard.SetPressedStroke(Stroke("KO"));
  keyboard.UpdateKeyButtons();
  ClickKey(keyboard, "W");
  std::map<QString, KeyState> marked;
  for (const CStenoButton* key : KeysOf(keyboard)) {
    if (key->state() != KeyState::kUp) marked[key->text()] = key->state();
  }
  const std::map<QString, KeyState> expected = {
      {"K", KeyState::kDown}, {"A", KeyState::kMissed}, {"O", KeyState::kWrong}};
  EXPECT_EQ(marked, expected);
}

TEST_F(StrokeDialogs, TheUsersKeyMapHoldsUnlessAKeyOfTheMachineIsPicked) {
  constexpr int kS = 2, kT = 3, kK = 4;  // bits, and indexes of the usual keyboard's buttons
  settings.steno_bit[kS] = -1;
  settings.steno_bit[kT] = kK;
  CStenoKeyLayoutDlg keyboard(nullptr);
  keyboard.UpdateKeyButtons();
  KeysOf(keyboard)[kS]->click();
  KeysOf(keyboard)[kT]->click();
  EXPECT_EQ(keyboard.pressed_keys(), Stroke("K").keys);

  WhenOpen([](QDialog& dialog) { ClickKey(dialog, "S"); });
  EXPECT_EQ(CStenoKeyLayoutDlg(nullptr).PickKey(), kS);
  WhenOpen([](QDialog& dialog) { PressKey(&dialog, Qt::Key_Escape); });
  EXPECT_EQ(CStenoKeyLayoutDlg(nullptr).PickKey(), std::nullopt);
}

TEST(AddDictionaryEntry, TakesStrokesAndLayoutFromTheDialog) {
  ProgramRun run;
  ASSERT_TRUE(run.StartAll());
  WhenOpen([](QDialog& strokes) {
    ChooseLayout(strokes, "German");
    Type(strokes, "kats");
    Press(strokes, "OK");
    WhenOpen([](QDialog& definition) {
      Type(definition, "cats");
      definition.accept();
    });
  });
  run.app.frame()->router().Run(cmd::kAddDictionaryEntry);

  constexpr LayoutId kGerman = 2;
  DixEntry entry;
  entry.SetLayout(kGerman);
  entry.key = Steno("KATS", kGerman).keys;
  EXPECT_TRUE(GetMainDictionary()->Lookup(entry));
  EXPECT_EQ(entry.text, "cats");
}

}  // namespace
}  // namespace quorvex
