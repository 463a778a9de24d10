#include "windows/frame/key_router.h"

#include <QApplication>
#include <QDialog>
#include <QLineEdit>
#include <QMainWindow>

#include <QtTest/qtestspontaneevent.h>
#include <gmock/gmock.h>

#include "command_ids.h"
#include "windows/frame/command_router.h"
#include "windows/support/driver.h"

namespace quorvex {
namespace {

using ::testing::ElementsAre;

/// A main window with a view that records the text typed into it.
struct Typing {
  struct View : QWidget {
    QString typed;
    void keyPressEvent(QKeyEvent* event) override { typed += event->text(); }
  };

  FreshUser user;
  CommandTable table;
  std::vector<int> run;
  CommandRouter router{[this] { return std::vector{&table}; }};
  QMainWindow window;
  View* view = new View;
  QLineEdit* field = new QLineEdit(&window);
  KeyRouter* keys = new KeyRouter(window, router);

  Typing() {
    for (const int id : {cmd::kCopy, cmd::kBackspace, cmd::kFind, cmd::kSendScript}) {
      table.On(id, [this, id] { run.push_back(id); });
    }
    KeyboardSettings& keyboard = user.user.settings.keyboard;
    keyboard.letterkeys = false;
    keyboard.standard_keys = {Key('C', cmd::kCopy, Accelerator::kCtrl), Key(0x08, cmd::kBackspace),
                              Key(0x74, cmd::kFind), Key('Z', cmd::kPaste),
                              Key(0x7B, cmd::kSendScript)};
    keyboard.letter_keys = {Key('C', cmd::kFind)};
    view->setFocusPolicy(Qt::StrongFocus);
    window.setCentralWidget(view);
    window.show();
    window.activateWindow();
    view->setFocus();
    QApplication::processEvents();
  }

  static Accelerator Key(int key, int command, int modifiers = 0) {
    return {static_cast<std::uint8_t>(Accelerator::kVirtualKey | modifiers),
            static_cast<std::uint16_t>(key), static_cast<std::uint16_t>(command)};
  }
};

TEST(KeyRouter, RunsWhatTheTablesSay) {
  Typing typing;
  PressKey(typing.view, Qt::Key_C, Qt::ControlModifier);
  PressKey(typing.view, Qt::Key_C, {}, "c");
  PressKey(typing.view, Qt::Key_F5);
  // No command has this key, so the window gets it.
  PressKey(typing.view, Qt::Key_Z, {}, "z");
  typing.user.user.settings.keyboard.letterkeys = true;
  PressKey(typing.view, Qt::Key_C, {}, "c");
  EXPECT_THAT(typing.run, ElementsAre(cmd::kCopy, cmd::kFind, cmd::kFind));
  EXPECT_EQ(typing.view->typed, "cz");
}

TEST(KeyRouter, SendsOneLineOfAScriptForAPressHoweverLongItLasts) {
  Typing typing;
  for (const Qt::Key code : {Qt::Key_Backspace, Qt::Key_F12}) {
    for (const bool repeats : {false, true, true}) {
      QKeyEvent press(QEvent::KeyPress, code, {}, "", repeats);
      QApplication::sendEvent(typing.view, &press);
    }
  }
  EXPECT_THAT(typing.run,
              ElementsAre(cmd::kBackspace, cmd::kBackspace, cmd::kBackspace, cmd::kSendScript));
}

TEST(KeyRouter, LeavesEditingToTextFields) {
  Typing typing;
  typing.field->setText("ab");
  typing.field->setFocus();
  PressKey(typing.field, Qt::Key_Backspace);
  PressKey(typing.field, Qt::Key_F5);
  EXPECT_EQ(typing.field->text(), "a");
  EXPECT_THAT(typing.run, ElementsAre(cmd::kFind));
}

TEST(KeyRouter, HasNothingToDoWithDialogs) {
  Typing typing;
  QDialog dialog(&typing.window);
  auto* field = new QLineEdit("ab", &dialog);
  dialog.show();
  dialog.activateWindow();
  field->setFocus();
  QApplication::processEvents();
  PressKey(field, Qt::Key_F5);
  EXPECT_THAT(typing.run, ElementsAre());

  // In a window beside the documents, only the keys of some commands work, such as one that leads
  // back to the text.
  typing.keys->acts_beside = [&](const QWidget& window, int command) {
    return &window == &dialog && command == cmd::kFind;
  };
  PressKey(field, Qt::Key_C, Qt::ControlModifier);
  PressKey(field, Qt::Key_F5);
  EXPECT_THAT(typing.run, ElementsAre(cmd::kFind));
}

TEST(KeyRouter, KeepsTheInputMethodWithTheTextWhenADialogIsDestroyed) {
  const QObject* told = nullptr;
  const QObject listener;
  QObject::connect(qApp, &QGuiApplication::focusObjectChanged, &listener,
                   [&](const QObject* object) { told = object; });
  Typing typing;
  {
    QDialog dialog(&typing.window);
    (new QLineEdit(&dialog))->setFocus();
    dialog.show();
    dialog.activateWindow();
    QApplication::processEvents();
    dialog.accept();
    typing.window.activateWindow();
    QApplication::processEvents();
    ASSERT_EQ(told, typing.view);
  }
  EXPECT_EQ(told, typing.view);
}

TEST(KeyRouter, SaysWhyAKeyDoesNothing) {
  Typing typing;
  QString told;
  QObject::connect(&typing.router, &CommandRouter::MessageWanted,
                   [&](const QString& text) { told = text; });
  PressKey(typing.view, Qt::Key_Z, {}, "z");
  EXPECT_EQ(told, "") << "the view has taken it";
  auto* list = new QWidget(&typing.window);
  list->setFocusPolicy(Qt::StrongFocus);
  list->show();
  list->setFocus();
  PressKey(list, Qt::Key_Z, {}, "z");
  EXPECT_TRUE(told.startsWith("Paste: ")) << told.toStdString();
}

TEST(KeyRouter, KeepsTheOrderOfWhatIsTypedWhileTheSpaceBarIsACtrlKey) {
  Typing typing;
  typing.user.user.settings.edit.space_commands = true;
  TypeText(typing.view, "a b c");
  EXPECT_EQ(typing.view->typed, "a b c");
}

/// On a German keyboard, "?" is typed by the key of "ß".
TEST(KeyRouter, KnowsAKeyThatIsReleasedBehindShift) {
  Typing typing;
  typing.user.user.settings.edit.space_commands = true;
  const auto send = [&](QEvent::Type type, int key, unsigned scan_code, const QString& text,
                        Qt::KeyboardModifiers modifiers = {}) {
    QKeyEvent event(type, key, modifiers, scan_code, 0, 0, text);
    QSpontaneKeyEvent::setSpontaneous(&event);
    qApp->notify(typing.view, &event);
  };
  send(QEvent::KeyPress, Qt::Key_Question, 20, "?", Qt::ShiftModifier);
  send(QEvent::KeyRelease, Qt::Key_ssharp, 20, "ß");
  send(QEvent::KeyPress, Qt::Key_Space, 65, " ");
  send(QEvent::KeyPress, Qt::Key_C, 54, "c");
  send(QEvent::KeyRelease, Qt::Key_C, 54, "c");
  send(QEvent::KeyRelease, Qt::Key_Space, 65, " ");
  EXPECT_THAT(typing.run, ElementsAre(cmd::kCopy));
}

TEST(KeyRouter, OffersTheRestToOthers) {
  Typing typing;
  std::vector<int> offered;
  typing.keys->AddHandler([&](const Accelerator& key) {
    offered.push_back(key.key);
    return key.key == '1';
  });
  PressKey(typing.view, Qt::Key_1, {}, "1");
  PressKey(typing.view, Qt::Key_2, {}, "2");
  PressKey(typing.view, Qt::Key_F5);
  EXPECT_THAT(offered, ElementsAre('1', '2'));
  EXPECT_EQ(typing.view->typed, "2");
}

}  // namespace
}  // namespace quorvex
