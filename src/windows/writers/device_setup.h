#pragma once

#include <optional>

class QWidget;

namespace quorvex {

// Which of this computer's devices serve as what. All of it is kept in the profile at once.

/// The port and speed of a modem. False when cancelled.
bool ShowModemConfigDialog(int device_id, QWidget* parent);
/// Asks where a modem is plugged in, and returns its id.
std::optional<int> AddModem(QWidget* parent);

/// For the user's writer, if that is a hooked keyboard or a MIDI instrument; otherwise false.
bool ChooseWriterDevice();

}  // namespace quorvex
