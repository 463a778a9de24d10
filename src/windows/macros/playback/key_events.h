#pragma once

#include <optional>

#include "settings/keys/played_keys.h"

class QKeyEvent;
class QWidget;

namespace quorvex {

/// Presses and releases a key or a character in a widget of this program. Returns when all is over
/// that it has led to.
void SendKey(QWidget& receiver, const PlayedKey& key);

/// What a macro keeps of a pressed key, so that it will type the same. Nothing for a modifier by
/// itself and for a key that files can't name.
std::optional<MacroKey> RecordKey(const QKeyEvent& event);

}  // namespace quorvex
