#include "support/machines/storing_machines.h"

#include <algorithm>

namespace quorvex {
namespace {

constexpr int kAcknowledge = 0xC0;
constexpr std::size_t kFullBlock = 256;

/// Packs a stroke. Each group of six keys has a byte, which is left out if none of its keys is
/// down.
std::string Groups(const StenoKeys& keys) {
  std::string bytes;
  for (int group = 0; group < 4; ++group) {
    int down = 0;
    for (int key = 0; key < 6; ++key) {
      const int bit = 2 + 6 * group + key;
      if (bit < 24 && IsKeyDown(keys, bit)) down |= 1 << key;
    }
    if (group == 3 && IsKeyDown(keys, 1)) down |= 0x10;
    if (down != 0) bytes += LineBytes(group << 6 | down);
  }
  return bytes;
}

/// Packs strokes one behind the other. A zero stands only between two strokes that would otherwise
/// run into each other, so there's none after the last.
std::string GroupStream(const Recording& recording) {
  const auto group = [](char byte) { return byte & 0xC0; };
  std::string stream;
  for (const StenoKeys& keys : recording) {
    const std::string bytes = Groups(keys);
    if (!stream.empty() && group(bytes.front()) > group(stream.back())) stream += '\0';
    stream += bytes;
  }
  return stream;
}

std::string Block(int number, const std::string& data) {
  const std::size_t length = data.size() + 3;
  return LineBytes(kAcknowledge, number, length, length >> 8, 0, 0) + data + "\x13\x14";
}

std::string ThreeBytes(const StenoKeys& keys) {
  return LineBytes(keys.bytes[0], keys.bytes[1], keys.bytes[2]);
}

std::string Mirrored(const StenoKeys& keys) {
  return LineBytes(MirroredByte(keys.bytes[0]), MirroredByte(keys.bytes[1]),
                   MirroredByte(keys.bytes[2]));
}

}  // namespace

void TranscriptorMachine::Press(const StenoKeys& keys) { Send(LineBytes(0) + Groups(keys)); }

void TranscriptorMachine::HearByte(std::uint8_t byte) {
  const bool asks = heard_.size() >= 2 && heard_.ends_with(LineBytes(kAcknowledge)) && byte < 128;
  if (asks) return SendBlock(std::exchange(heard_, "-").rbegin()[1], byte);
  heard_ += static_cast<char>(byte);
  if (byte == 0xFF) Send("\xFF");
  if (heard_.ends_with("*T*")) Send("*");
}

void TranscriptorMachine::SendBlock(int high, int low) {
  const std::string stream = GroupStream(recordings_.at(0));
  const std::size_t offset = (high * 127 + low - 1) * kFullBlock;
  Send(Block(low, stream.substr(std::min(offset, stream.size()), kFullBlock)));
}

void CassetteMachine::SendBlock(int, int number) {
  if (std::exchange(last_number_, number) != number) {
    const bool blank = recording_ >= recordings_.size();
    last_block_ = blank ? "" : GroupStream(recordings_[recording_]).substr(offset_, kFullBlock);
    offset_ += kFullBlock;
    if (last_block_.size() < kFullBlock) {
      ++recording_;
      offset_ = 0;
    }
  }
  Send(Block(number, last_block_));
}

void FlashMachine::Press(const StenoKeys& keys) { Send(ThreeBytes(keys) + "\xFF"); }

void FlashMachine::HearByte(std::uint8_t byte) {
  if (std::exchange(previous_, byte) != 'X') return;
  if (byte == 'C') Send("FLASH 1.0");
  if (byte != 'D') return;
  for (const Recording& recording : recordings_) {
    Press({{0x40, 0x00, 0x00}});  // marks the next record as no stroke
    Press({{0x00, 0x02, 0xD0}});
    for (const StenoKeys& keys : recording) Press(keys);
    for (int marks = 0; marks < 5; ++marks) Press(kEndMark);
  }
}

void MeritwriterMachine::Press(const StenoKeys& keys) {
  if (live_) Send((sent_++ % 2 ? "\xFF" : "") + Mirrored(keys));
}

void MeritwriterMachine::HearByte(std::uint8_t byte) {
  if (sending_ && byte == 'U') return SendNextStored();
  line_ += static_cast<char>(byte);
  if (byte != '\r') return;
  const std::string command = std::exchange(line_, {});
  if (command == "FU\r") {
    sending_ = true;
    return SendNextStored();
  }
  if (command == "RTON\r") live_ = true;
  if (command == "ERASE\r" || command == "DSKFMT\r" || command == "INIT\r") {
    chores_.push_back(command);
  }
  Send(command == "JOBS\r" ? command + "1" : command);
}

void MeritwriterMachine::SendNextStored() {
  const Recording& memory = recordings_.at(0);
  Send("\xFF" + Mirrored(sent_ < memory.size() ? memory[sent_++] : kEndMark));
}

void EzMachine::Press(const StenoKeys& keys) {
  if (live_) Send((keys.bytes[2] & 1 ? "\x7E" : "\xFF") + ThreeBytes(keys));
}

void EzMachine::HearByte(std::uint8_t byte) {
  heard_ += static_cast<char>(byte);
  if (byte == 'B' || byte == 'M') Send(LineBytes(byte));
}

void EzMachine::OnSilence() {
  const std::string command = std::exchange(heard_, {});
  if (command.ends_with("S\n\n\n")) live_ = true;
  if (!command.ends_with("R\n\n\n")) return;
  std::string memory;
  for (const StenoKeys& keys : recordings_.at(0)) memory += "\xFE" + ThreeBytes(keys);
  Send(memory + std::string(8, '\0'));
}

void Base6Machine::HearByte(std::uint8_t byte) {
  constexpr int kBusy = 0x80, kReady = 2, kEnd = 0x20;
  if (byte == 'I') {
    started_ = true;
    Send("ready");
  } else if (byte == 'S' && started_) {
    const bool over = delivered_ * 8u >= recordings_.at(0).size();
    Send(LineBytes(std::exchange(busy_, false) ? kBusy : over ? kEnd : kReady));
  } else if (byte == 'R' || byte == 'r') {
    if (std::exchange(letter_, byte) != byte) ++block_;
    Send("\x06");
  } else if (byte == 'G' && block_ >= 0) {
    SendBlock();
  }
}

void Base6Machine::SendBlock() {
  const Recording& memory = recordings_.at(0);
  const std::size_t first = block_ * 8;
  hesitated_ = block_ % 5 == 4 && !hesitated_;
  if (hesitated_ || first >= memory.size()) return Send("E");
  std::string block;
  for (std::size_t at = first; at < std::min(first + 8, memory.size()); ++at) {
    block += SixBitBytes(memory[at], 0);
  }
  delivered_ = block_ + 1;
  Send(block);
}

}  // namespace quorvex
