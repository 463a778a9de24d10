#include "windows/frame/key_router.h"

#include <QAbstractSpinBox>
#include <QApplication>
#include <QKeyEvent>
#include <QLineEdit>
#include <QMenuBar>
#include <QPlainTextEdit>
#include <QPointer>
#include <QTextEdit>
#include <QWindow>
#include <algorithm>

#include "command_ids.h"
#include "settings/user_set.h"
#include "windows/frame/child_frame.h"
#include "windows/frame/command_router.h"
#include "windows/frame/played_key_event.h"
#include "windows/frame/virtual_keys.h"

namespace quorvex {

bool IsTextField(const QWidget& widget) {
  return qobject_cast<const QLineEdit*>(&widget) || qobject_cast<const QTextEdit*>(&widget) ||
         qobject_cast<const QPlainTextEdit*>(&widget) ||
         qobject_cast<const QAbstractSpinBox*>(&widget);
}

namespace {

/// Whether a text field, such as one in a bar, uses this key for editing.
bool TakesKey(QWidget& field, const QKeyEvent& event) {
  QKeyEvent question(QEvent::ShortcutOverride, event.key(), event.modifiers(), event.text());
  question.ignore();
  // The event goes directly to the field: sent through the application, it would come back to our
  // own event filter.
  return static_cast<QObject&>(field).event(&question) && question.isAccepted();
}

/// An event that no widget accepts travels on to its parents. False when it has come to this widget
/// in that way.
bool IsFirstReceiver(const QWidget& receiver, const QKeyEvent& event) {
  if (const auto* played = dynamic_cast<const PlayedKeyEvent*>(&event)) {
    return played->IsFor(receiver);
  }
  const QWidget* focus = QApplication::focusWidget();
  return focus ? focus == &receiver : receiver.isWindow();
}

/// When a dialog is destroyed after another window has got the keyboard, Qt 6.4 still believes what
/// the dialog says last: that nothing has the focus. Dead keys and input methods would be off until
/// the user changes windows, and "não" would become "nao".
void KeepInputMethod(const QObject* told) {
  QWindow* const window = QGuiApplication::focusWindow();
  QObject* const focus = QGuiApplication::focusObject();
  if (window && focus && focus != told) emit window->focusObjectChanged(focus);
}

}  // namespace

KeyRouter::KeyRouter(QWidget& main_window, CommandRouter& router)
    : QObject(&main_window), main_window_(main_window), router_(router) {
  qApp->installEventFilter(this);
  connect(qApp, &QGuiApplication::focusObjectChanged, this, &KeepInputMethod);
  // When a key is released in another program, as after Alt+Tab, we aren't told. So nothing counts
  // as held afterwards.
  connect(qApp, &QGuiApplication::applicationStateChanged, this, [this] {
    down_.clear();
    chord_ = {};
  });
}

bool KeyRouter::eventFilter(QObject* watched, QEvent* event) {
  const bool is_press = event->type() == QEvent::KeyPress;
  const bool is_release = event->type() == QEvent::KeyRelease;
  const bool is_question = event->type() == QEvent::ShortcutOverride;
  if ((!is_press && !is_release && !is_question) || !watched->isWidgetType()) return false;
  auto& receiver = static_cast<QWidget&>(*watched);
  auto& key = static_cast<QKeyEvent&>(*event);
  if (!IsFirstReceiver(receiver, key)) {
    if (is_press && &receiver == &main_window_) TellWhyNot(key);
    return false;
  }
  if (is_press) WatchLocks(key);

  bool taken = false;
  if (is_question) {
    // Qt asks whether the key is a shortcut, such as a menu's letter. Keys of our tables must not
    // become one.
    taken = IsForTables(receiver) && FindCommand(key) != 0;
  } else {
    const bool is_played = dynamic_cast<PlayedKeyEvent*>(event) != nullptr;
    taken = GetUserSet().settings.edit.space_commands && !is_played && FilterChord(key);
    // A key that is held down would send a whole script before anybody has read it out.
    taken = taken || (is_press && key.isAutoRepeat() && FindCommand(key) == cmd::kSendScript);
    if (is_press && !taken) {
      taken = IsForTables(receiver) ? RunKey(key) : RunKeyBeside(*receiver.window(), key);
    }
  }
  if (taken) event->accept();
  return taken;
}

/// Notes whether Caps Lock and Num Lock are on. With each key, X reports the state before that key.
void KeyRouter::WatchLocks(const QKeyEvent& event) {
  constexpr quint32 kCapsLock = 0x02;
  constexpr quint32 kNumLock = 0x10;
  if (event.nativeScanCode() == 0) return;
  const bool caps_lock = (event.nativeModifiers() & kCapsLock) != 0;
  const bool num_lock = (event.nativeModifiers() & kNumLock) != 0;
  emit LocksChanged(caps_lock != (event.key() == Qt::Key_CapsLock),
                    num_lock != (event.key() == Qt::Key_NumLock));
}

bool KeyRouter::FilterChord(const QKeyEvent& event) {
  // A key that is held down repeats as pairs of releases and presses. These releases aren't real.
  if (event.isAutoRepeat() && event.type() == QEvent::KeyRelease) return false;
  const KeyAction key = KeyAction::From(event);
  // Where "?" is typed by the key of another sign, its release has that one's code.
  const unsigned place = key.scan_code != 0 ? key.scan_code : key.code;
  SpaceChord::Answer answer;
  if (key.press) {
    const bool others_down =
        std::ranges::any_of(down_, [&](const auto& each) { return each.second != key.code; });
    // Modifiers aren't tracked: each key event names them, and the window manager may swallow their
    // release.
    const bool is_modifier = key.code >= vk::kShift && key.code <= vk::kAlt;
    // Events that the chord itself has sent aren't keys that the user holds.
    if (event.spontaneous() && !is_modifier) down_[place] = key.code;
    answer = chord_.Press(key, others_down || event.modifiers() != Qt::NoModifier);
  } else {
    if (event.spontaneous()) down_.erase(place);
    const bool space_down =
        std::ranges::any_of(down_, [](const auto& each) { return each.second == vk::kSpace; });
    answer = chord_.Release(key, space_down);
  }
  // Sent and not posted: keys that the user has typed since may be waiting already, and would come
  // before the space.
  const QPointer<QWidget> focus = QApplication::focusWidget();
  for (const KeyAction& action : answer.send) {
    QKeyEvent sent = action.ToEvent();
    if (focus) QCoreApplication::sendEvent(focus, &sent);
  }
  return answer.consumed;
}

bool KeyRouter::IsForTables(const QWidget& receiver) const {
  return receiver.window() == &main_window_ && QApplication::activePopupWidget() == nullptr;
}

int KeyRouter::FindCommand(const QKeyEvent& event) const {
  const Accelerator pressed = AcceleratorOf(event);
  const QString text = event.text();
  const auto matches = [&](const Accelerator& entry) {
    if (entry.flags & Accelerator::kVirtualKey) return pressed.key != 0 && entry.SameKeys(pressed);
    return text.size() == 1 && text[0].unicode() == entry.key;
  };
  const KeyboardSettings& keyboard = GetUserSet().settings.keyboard;
  const auto find_in = [&](const std::vector<Accelerator>& table) {
    const auto found = std::find_if(table.begin(), table.end(), matches);
    return found == table.end() ? 0 : static_cast<int>(found->command);
  };
  const auto* window =
      qobject_cast<ChildFrame*>(router_.active_window ? router_.active_window() : nullptr);
  const bool letters_are_keys = keyboard.letterkeys && !(window && window->IsTypingText());
  const int letter_key = letters_are_keys ? find_in(keyboard.letter_keys) : 0;
  return letter_key != 0 ? letter_key : find_in(keyboard.standard_keys);
}

bool KeyRouter::RunKeyBeside(const QWidget& window, const QKeyEvent& event) {
  const QString text = event.text();
  const bool is_typed = !text.isEmpty() && text[0].isPrint();
  const int command = is_typed ? 0 : FindCommand(event);
  if (command == 0) return false;
  // A stroke by which a reporter takes her outputs off the record has to work whatever is open.
  const bool is_played = dynamic_cast<const PlayedKeyEvent*>(&event) != nullptr;
  const bool acts =
      (is_played && command == cmd::kEditToggles) || (acts_beside && acts_beside(window, command));
  return acts && router_.Run(command);
}

/// Shows why the command of a key that nobody has used can't run here.
void KeyRouter::TellWhyNot(const QKeyEvent& event) {
  const int command = FindCommand(event);
  if (command != 0 && !router_.Knows(command)) router_.Run(command);
}

bool KeyRouter::RunKey(const QKeyEvent& event) {
  QWidget* field = QApplication::focusWidget();
  // Escape must reach the menu bar. Otherwise the bar would keep the keyboard, and what is typed
  // next would be lost.
  if (event.key() == Qt::Key_Escape && qobject_cast<QMenuBar*>(field)) return false;
  if (field && IsTextField(*field) && TakesKey(*field, event)) return false;
  if (const int command = FindCommand(event); command != 0) {
    // If the active window doesn't know the command, its widgets may use the key themselves, for
    // example to scroll.
    if (!router_.Knows(command) && field) return false;
    router_.Run(command);
    // Posted commands run now, before keys that are waiting already. Otherwise a word that is typed
    // for the Global dialog after a scan would go into the record.
    QCoreApplication::sendPostedEvents(&router_, QEvent::MetaCall);
    return true;
  }
  const Accelerator key = AcceleratorOf(event);
  return std::any_of(handlers_.begin(), handlers_.end(),
                     [&](const Handler& handler) { return handler(key); });
}

}  // namespace quorvex
