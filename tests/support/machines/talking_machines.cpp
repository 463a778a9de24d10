#include "support/machines/talking_machines.h"

#include <algorithm>

namespace quorvex {
namespace {

std::string AsText(const StenoKeys& keys) {
  return KeysToStenoText(kStandardLayout, std::string(keys.bytes.begin(), keys.bytes.end()));
}

}  // namespace

void GeminiMachine::Press(const StenoKeys& keys) {
  // The bits of a packet that stand for the number bar and for "STKPWHRAO*EUFRPBLGTSDZ".
  constexpr int kPlaces[] = {3,  10, 11, 12, 13, 14, 15, 17, 18, 19, 26, 28,
                             29, 30, 31, 33, 34, 35, 36, 37, 38, 39, 47};
  std::string packet = LineBytes(0x80, 0, 0, 0, 0, 0);
  for (int bit = 1; const int place : kPlaces) {
    if (IsKeyDown(keys, bit++)) packet[place / 8] |= static_cast<char>(0x80 >> place % 8);
  }
  Send(packet);
}

void AccuwriterMachine::Press(const StenoKeys& keys) { Send("/" + AsText(keys) + "\r\n"); }

void FoniksMachine::Press(const StenoKeys& keys) { Send("{ " + AsText(keys) + "}"); }

void GrandjeanMachine::Press(const StenoKeys& keys) {
  std::string letters;
  for (int bit = 2; bit < 24; ++bit) {
    if (IsKeyDown(keys, bit)) letters += static_cast<char>('A' + bit - 2);
  }
  Send(letters + " ");
}

void PalanScribeMachine::Press(const StenoKeys& keys) {
  std::string text = AsText(keys);
  std::ranges::replace(text, '-', '/');
  Send(text + " ");
}

void PalantypeMachine::Press(const StenoKeys& keys) {
  const int k0 = keys.bytes[0], k1 = keys.bytes[1], k2 = keys.bytes[2];
  const int first = (k0 & 0x20) << 1 | (k0 & 0x10) << 3 | (k0 & 0x0F) << 2 | k1 >> 7;
  const int second = (k1 << 1 | k2 >> 7) & 0xFF;
  const int third = (k2 & 0x70) << 1 | (k2 & 0x0F);
  waiting_.push_back(
      LineBytes(0x05, ~MirroredByte(first), ~MirroredByte(second), ~MirroredByte(third), 0xFF));
}

void PalantypeMachine::HearByte(std::uint8_t byte) {
  constexpr int kAnyStrokes = 0x80;
  if (byte != kAnyStrokes) return;
  asked_ = true;
  for (std::string& frame : std::exchange(waiting_, {})) Send(std::move(frame));
}

}  // namespace quorvex
