#include "windows/frame/space_chord.h"

#include <QKeyEvent>
#include <algorithm>

#include "windows/frame/virtual_keys.h"

namespace quorvex {

KeyAction KeyAction::From(const QKeyEvent& event) {
  return {VirtualKeyOf(event),    event.type() == QEvent::KeyPress, event.modifiers(), event.key(),
          event.nativeScanCode(), event.nativeVirtualKey(),         event.text()};
}

QKeyEvent KeyAction::ToEvent() const {
  return QKeyEvent(press ? QEvent::KeyPress : QEvent::KeyRelease, key, modifiers, scan_code,
                   native_key, 0, text);
}

SpaceChord::Answer SpaceChord::Press(const KeyAction& key, bool others_down) {
  if (state_ == State::kHeld) {
    // A key that is held down sends repeated presses, which must not be stored twice.
    const bool repeats = key.code == vk::kSpace ||
                         std::ranges::find(others_, key.code, &KeyAction::code) != others_.end();
    if (!repeats) others_.push_back(key);
    return {true, {}};
  }
  if (state_ != State::kIdle || key.code != vk::kSpace || others_down) return {};
  space_ = key;
  state_ = State::kHeld;
  return {true, {}};
}

SpaceChord::Answer SpaceChord::Release(const KeyAction& key, bool space_down) {
  switch (state_) {
    case State::kIdle:
      return {};
    case State::kReplaying:
      if (key.code == vk::kSpace) state_ = State::kIdle;
      return {};
    case State::kSent:
      state_ = space_down ? State::kHeld : State::kIdle;
      return {};
    case State::kHeld:
      break;
  }
  Answer answer{true, {}};
  if (key.code == vk::kSpace) {
    if (space_) answer.send = {*space_, key};
    state_ = space_ ? State::kReplaying : State::kIdle;
    answer.send.insert(answer.send.end(), others_.begin(), others_.end());
    others_.clear();
  } else if (key.code == vk::kControl) {
    others_.clear();
  } else {
    KeyAction chord = key;
    chord.modifiers |= Qt::ControlModifier;
    chord.text.clear();
    chord.press = true;
    answer.send.push_back(chord);
    chord.press = false;
    answer.send.push_back(chord);
    state_ = State::kSent;
    std::erase_if(others_, [&](const KeyAction& each) { return each.code == key.code; });
  }
  space_.reset();
  return answer;
}

}  // namespace quorvex
