#include "windows/macros/playback/key_events.h"

#include <QApplication>
#include <QPointer>
#include <QWidget>

#include "core/text/code_page.h"
#include "windows/frame/played_key_event.h"
#include "windows/frame/virtual_keys.h"

namespace quorvex {
namespace {

MacroKey MacroKeyOf(const Accelerator& key) {
  return {key.key, static_cast<std::uint16_t>(key.flags & ~Accelerator::kVirtualKey)};
}

}  // namespace

void SendKey(QWidget& receiver, const PlayedKey& key) {
  const bool is_character = key.kind == PlayedKey::Kind::kCharacter;
  const Accelerator pressed =
      is_character ? KeyOfCharacter(key.code) : Accelerator{key.modifiers, key.code};
  const char16_t character = is_character ? key.code : CharacterOfKey(pressed);
  const QString text = character == 0 ? QString() : QString(QChar(character));

  const QKeyCombination named = ToQtKey(pressed);
  Qt::Key code = named.key();
  if (character != 0) code = static_cast<Qt::Key>(QChar(character).toUpper().unicode());
  if (code == Qt::Key_Tab && (pressed.flags & Accelerator::kShift)) code = Qt::Key_Backtab;

  const QPointer<QWidget> still_there(&receiver);
  for (const QEvent::Type type : {QEvent::KeyPress, QEvent::KeyRelease}) {
    if (!still_there) return;
    PlayedKeyEvent event(type, QKeyCombination(named.keyboardModifiers(), code), text, receiver);
    QApplication::sendEvent(&receiver, &event);
  }
}

std::optional<MacroKey> RecordKey(const QKeyEvent& event) {
  const Accelerator key = AcceleratorOf(event);
  if (key.key >= vk::kShift && key.key <= vk::kAlt) return std::nullopt;
  const QString text = event.text();
  const bool types = text.size() == 1 && text[0].isPrint() &&
                     (key.flags & (Accelerator::kCtrl | Accelerator::kAlt)) == 0;
  if (!types || text[0].unicode() == CharacterOfKey(key)) {
    return key.key == 0 ? std::nullopt : std::optional(MacroKeyOf(key));
  }
  // The user's keyboard has another layout than the US one, by which keys are played. So the key is
  // stored that types this character there.
  if (const Accelerator same = KeyOfCharacter(text[0].unicode()); same.key != 0) {
    return MacroKeyOf(same);
  }
  const unsigned char byte = WideToByte(text[0].unicode(), 0);
  return byte == 0 ? std::nullopt : std::optional(MacroKey{byte, kCharacterKeystroke});
}

}  // namespace quorvex
