#pragma once

#include <optional>

class QWidget;

namespace quorvex {

// Dialogs that choose devices of this computer. Each choice is stored in the profile at once.

/// Chooses the port and speed of a modem. False when cancelled.
bool ShowModemConfigDialog(int device_id, QWidget* parent);
/// Asks to which port a modem is connected, adds it, and returns its id.
std::optional<int> AddModem(QWidget* parent);

/// Chooses the device of the user's writer if that is a hooked keyboard or a MIDI instrument.
/// Otherwise returns false.
bool ChooseWriterDevice();

}  // namespace quorvex
