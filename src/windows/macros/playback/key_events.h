#pragma once

#include <optional>

#include "settings/keys/played_keys.h"

class QKeyEvent;
class QWidget;

namespace quorvex {

/// Presses and releases a key, or types a character, in a widget of this program. Returns when
/// everything that it has caused is over, for example a dialog.
void SendKey(QWidget& receiver, const PlayedKey& key);

/// The keystroke that a macro stores for a key event, so that playing it types the same. Nothing if
/// only a modifier was pressed, or if the file format has no code for the key.
std::optional<MacroKey> RecordKey(const QKeyEvent& event);

}  // namespace quorvex
