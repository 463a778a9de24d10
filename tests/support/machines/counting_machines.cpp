#include "support/machines/counting_machines.h"

#include <algorithm>
#include <cstdio>

namespace quorvex {
namespace {

std::size_t NumberAt(std::string_view bytes, std::size_t at, int length) {
  std::size_t number = 0;
  while (length-- > 0) number = number << 8 | static_cast<std::uint8_t>(bytes[at + length]);
  return number;
}

std::string StenoramCheck(std::string_view bytes) {
  const auto with_carry = [](int sum) { return (sum & 0xFF) + (sum >> 8); };
  int x = 0, s = 0, t = 0, u = 0;
  for (const unsigned char byte : bytes) {
    x ^= byte;
    s = with_carry(s + x);
    t = with_carry(t + s);
    u = (u + t) & 0xFF;
    x ^= u ^ t ^ s;
  }
  return LineBytes(x, s, t, u);
}

/// A stroke is sent as three bytes, except for two that have a shorter form.
std::string StenoramRecord(const StenoKeys& keys) {
  const int k0 = keys.bytes[0], k1 = keys.bytes[1], k2 = keys.bytes[2];
  if (k0 == 0x35 && k1 == 0x02 && k2 == 0xA8) return "\x81";
  if (k0 == 0x0A && k1 == 0x02 && k2 == 0x80) return LineBytes(0xC0, 0);
  return LineBytes((k0 & 0x3F) << 1 | k1 >> 7, k1 << 1 | k2 >> 7, k2 << 1 | (k0 >> 6 & 1));
}

}  // namespace

void PassportMachine::Press(const StenoKeys& keys) {
  strokes_.push_back(keys);
  SendStroke(strokes_.size() - 1);
}

void PassportMachine::SendStroke(std::size_t number) {
  std::string frame = "<" + std::to_string(number) + "/";
  for (int bit = 0; const char letter : std::string_view("!#STKPWHRAO*EUFQNBLGYXDZ")) {
    if (IsKeyDown(strokes_[number], bit++)) {
      frame += {letter, "89abcdef"[number % 8]};
    } else if (bit == static_cast<int>(number % 24)) {
      frame += {letter, '7'};  // a key that was touched but not pressed
    }
  }
  Send(frame + (number % 2 ? "/S8T8>" : ">"));  // fields after the keys must be ignored
}

void PassportMachine::HearByte(std::uint8_t byte) {
  if (byte == '<') request_.clear();
  request_ += static_cast<char>(byte);
  std::size_t first = 0, count = 0;
  if (byte != '>' || std::sscanf(request_.c_str(), "<s%zu/%zu>", &first, &count) != 2) return;
  for (std::size_t at = first; at < std::min(first + count, strokes_.size()); ++at) SendStroke(at);
}

Recording& StenoramMachine::Memory() {
  if (recordings_.empty()) recordings_.emplace_back();
  return recordings_.front();
}

void StenoramMachine::Press(const StenoKeys& keys) { Memory().push_back(keys); }

void StenoramMachine::HearByte(std::uint8_t byte) {
  constexpr std::size_t kRequest = 28;
  heard_ += static_cast<char>(byte);
  if (heard_.size() > kRequest) heard_.erase(0, 1);
  if (heard_.size() < kRequest || !heard_.starts_with("\x16\x03")) return;
  const std::string data = heard_.substr(18, 9);
  if (heard_.substr(10, 8) != StenoramCheck(data) + StenoramCheck(heard_.substr(0, 14))) return;
  heard_.clear();
  Answer(data);
}

void StenoramMachine::Answer(std::string_view request) {
  constexpr int kHowMany = 4, kCountReply = 6, kStrokesReply = 3;
  const Recording& memory = Memory();
  const std::size_t total = memory.size();
  if (request[0] == kHowMany) {
    return Reply(kCountReply, LineBytes(total, total >> 8, total >> 16, 0, 0, 0));
  }
  const std::size_t first = std::min(NumberAt(request, 1, 3), total);
  const std::size_t end = std::min(first + NumberAt(request, 4, 1), total);
  const std::size_t number = names_first_ ? first : std::max<std::size_t>(end, 1) - 1;
  std::string data = LineBytes(0, 0, number, number >> 8, number >> 16, 0);
  for (std::size_t at = first; at < end; ++at) data += StenoramRecord(memory[at]);
  Reply(kStrokesReply, data);
}

void StenoramMachine::Reply(int type, const std::string& data) {
  const std::string head =
      LineBytes(0x16, 0x02, 0, 0, type, 0, 0, 0xFF, data.size(), data.size() >> 8) +
      StenoramCheck(data);
  Send(head + StenoramCheck(head) + data);
}

std::string FirstStenoramMachine::Tag() const { return LineBytes(0x40 + block_ % 7, block_ % 64); }

void FirstStenoramMachine::OnSilence() {
  constexpr std::size_t kBlock = 255;
  if (records_.empty()) {
    for (const StenoKeys& keys : recordings_.at(0)) records_ += StenoramRecord(keys);
  }
  const std::size_t start = block_ * kBlock;
  if (start >= records_.size()) return;
  const bool last = start + kBlock >= records_.size();
  std::string data = records_.substr(start, kBlock);
  data.resize(kBlock, '\x80');  // filled up with strokes without keys
  Send(std::string(5, '\xFF') + LineBytes(0x16, 0x02, 0, 0, block_ >> 8, block_) + Tag() +
       LineBytes(last ? 0xC2 : 0) + data);
}

void FirstStenoramMachine::HearByte(std::uint8_t byte) {
  heard_ += static_cast<char>(byte);
  if (!heard_.ends_with(LineBytes(0) + Tag())) return;
  heard_.clear();
  is_deaf_ = block_ % 16 == 4 && !is_deaf_;
  if (is_deaf_) return;
  ++block_;
  OnSilence();
}

void UsbStenographMachine::Press(const StenoKeys& keys) {
  realtime_ += SixBitBytes(keys, 0xC0) + "time";
}

std::string UsbStenographMachine::Content() const {
  if (open_file_ == "REALTIME.000") return realtime_;
  std::string content;
  std::size_t number = 0;
  if (std::sscanf(open_file_.c_str(), "FILE.%3zu", &number) != 1) return content;
  if (number < 1 || number > recordings_.size()) return content;
  for (const StenoKeys& keys : recordings_[number - 1]) content += SixBitBytes(keys, 0xC0);
  return content;
}

void UsbStenographMachine::Hear(std::string_view frame) {
  constexpr std::size_t kHeader = 32, kLongestRead = 512;
  constexpr char kOpen = 0x11, kClose = 0x12, kRead = 0x13;
  if (!frame.starts_with("SG") || frame.size() < kHeader || frame.size() % 16 != 0) return;
  std::string reply(frame.substr(0, 7));
  reply.resize(kHeader, '\0');
  if (frame[6] == kOpen) {
    open_file_ = std::string(frame.substr(kHeader)).c_str();
    if (open_file_ == "REALTIME.000" && realtime_.empty()) reply[6] = 0;
  } else if (frame[6] == kClose) {
    open_file_.clear();
  } else if (frame[6] == kRead) {
    const std::string content = Content();
    const std::size_t offset = NumberAt(frame, 12, 4), count = NumberAt(frame, 16, 2);
    if (offset < content.size() && count <= kLongestRead) reply += content.substr(offset, count);
  }
  Send(reply);
}

}  // namespace quorvex
