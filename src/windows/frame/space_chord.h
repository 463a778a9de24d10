#pragma once

#include <QString>
#include <Qt>
#include <cstdint>
#include <optional>
#include <vector>

class QKeyEvent;

namespace quorvex {

/// A key event that can be stored and sent again.
struct KeyAction {
  std::uint16_t code = 0;  ///< the Windows virtual-key code
  bool press = true;
  Qt::KeyboardModifiers modifiers;
  int key = 0;
  quint32 scan_code = 0;
  quint32 native_key = 0;
  QString text;

  static KeyAction From(const QKeyEvent& event);
  QKeyEvent ToEvent() const;
};

/// Lets the space bar act as a Ctrl key for the next one: held while another key is pressed and
/// released it gives Ctrl and that key, tapped alone it still types a space. In fast typing, where
/// the space bar is released first, all keys are typed in their order.
///
/// All key events go through here, also those that an answer asks to send.
class SpaceChord {
 public:
  struct Answer {
    bool consumed = false;
    std::vector<KeyAction> send;  ///< key events to be sent to the window that has the keyboard
  };

  /// `others_down` says whether another key is being held.
  Answer Press(const KeyAction& key, bool others_down);
  /// `space_down` says whether the space bar is still being held.
  Answer Release(const KeyAction& key, bool space_down);

 private:
  enum class State { kIdle, kHeld, kReplaying, kSent };

  State state_ = State::kIdle;
  std::optional<KeyAction> space_;
  std::vector<KeyAction> others_;  ///< keys pressed since the space bar that haven't been released
};

}  // namespace quorvex
