#include "windows/frame/key_router.h"

#include <QAbstractSpinBox>
#include <QApplication>
#include <QKeyEvent>
#include <QLineEdit>
#include <QMenuBar>
#include <QPlainTextEdit>
#include <QPointer>
#include <QTextEdit>
#include <algorithm>

#include "settings/user_set.h"
#include "windows/frame/child_frame.h"
#include "windows/frame/command_router.h"
#include "windows/frame/played_key_event.h"
#include "windows/frame/virtual_keys.h"

namespace quorvex {
namespace {

bool IsTextField(const QWidget& widget) {
  return qobject_cast<const QLineEdit*>(&widget) || qobject_cast<const QTextEdit*>(&widget) ||
         qobject_cast<const QPlainTextEdit*>(&widget) ||
         qobject_cast<const QAbstractSpinBox*>(&widget);
}

/// Whether a text field, such as one in a bar, edits with this key.
bool TakesKey(QWidget& field, const QKeyEvent& event) {
  QKeyEvent question(QEvent::ShortcutOverride, event.key(), event.modifiers(), event.text());
  question.ignore();
  // Only the field itself is asked: application-wide filters would ask this question again.
  return static_cast<QObject&>(field).event(&question) && question.isAccepted();
}

/// False for a parent that gets the event because its child has not accepted it.
bool IsFirstReceiver(const QWidget& receiver, const QKeyEvent& event) {
  if (const auto* played = dynamic_cast<const PlayedKeyEvent*>(&event)) {
    return played->IsFor(receiver);
  }
  const QWidget* focus = QApplication::focusWidget();
  return focus ? focus == &receiver : receiver.isWindow();
}

}  // namespace

KeyRouter::KeyRouter(QWidget& main_window, CommandRouter& router)
    : QObject(&main_window), main_window_(main_window), router_(router) {
  qApp->installEventFilter(this);
  // Nobody tells when a key is let go in another program, such as that of Alt+Tab.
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
    // What the tables have must not become a shortcut of Qt's, such as a menu's letter.
    taken = IsForTables(receiver) && FindCommand(key) != 0;
  } else {
    const bool is_played = dynamic_cast<PlayedKeyEvent*>(event) != nullptr;
    taken = GetUserSet().settings.edit.space_commands && !is_played && FilterChord(key);
    if (is_press && !taken) {
      taken = IsForTables(receiver) ? RunKey(key) : RunKeyBeside(*receiver.window(), key);
    }
  }
  if (taken) event->accept();
  return taken;
}

/// Notes which locks are on. X tells with every key which were on before it.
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
  // A held key comes as pairs of releases and presses.
  if (event.isAutoRepeat() && event.type() == QEvent::KeyRelease) return false;
  const KeyAction key = KeyAction::From(event);
  SpaceChord::Answer answer;
  if (key.press) {
    const bool others_down =
        std::any_of(down_.begin(), down_.end(), [&](auto code) { return code != key.code; });
    // The modifiers come with each key, and a window manager may keep their release to itself.
    const bool is_modifier = key.code >= vk::kShift && key.code <= vk::kAlt;
    // What the chord sends itself is no key that the user holds.
    if (event.spontaneous() && !is_modifier) down_.insert(key.code);
    answer = chord_.Press(key, others_down || event.modifiers() != Qt::NoModifier);
  } else {
    if (event.spontaneous()) down_.erase(key.code);
    answer = chord_.Release(key, down_.contains(vk::kSpace));
  }
  // At once: what is typed next may be waiting already, and would come in front of the space.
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
  return command != 0 && acts_beside && acts_beside(window, command) && router_.Run(command);
}

/// Says why the command of a key that nobody has taken does nothing here.
void KeyRouter::TellWhyNot(const QKeyEvent& event) {
  const int command = FindCommand(event);
  if (command != 0 && !router_.Knows(command)) router_.Run(command);
}

bool KeyRouter::RunKey(const QKeyEvent& event) {
  QWidget* field = QApplication::focusWidget();
  // Or it would keep the keyboard, and what is typed next would go nowhere.
  if (event.key() == Qt::Key_Escape && qobject_cast<QMenuBar*>(field)) return false;
  if (field && IsTextField(*field) && TakesKey(*field, event)) return false;
  if (const int command = FindCommand(event); command != 0) {
    // A window without this command may still move about with the key.
    if (!router_.Knows(command) && field) return false;
    router_.Run(command);
    // Keys that wait already must not overtake what the command has posted: the word that is meant
    // for the Global after a scan would be typed into the record.
    QCoreApplication::sendPostedEvents(&router_, QEvent::MetaCall);
    return true;
  }
  const Accelerator key = AcceleratorOf(event);
  return std::any_of(handlers_.begin(), handlers_.end(),
                     [&](const Handler& handler) { return handler(key); });
}

}  // namespace quorvex
