#include "support/serial_writer_simulator.h"

#include <algorithm>
#include <utility>

#include <poll.h>
#include <unistd.h>

namespace quorvex {
namespace {

constexpr std::size_t kHeader = 18;
constexpr char kStart = 0x01;

enum Action {
  kCloseFile = 0x02,
  kOpenFile = 0x0A,
  kReadStrokes = 0x0B,
  kWakeUp = 0x14,
  kListFiles = 0x18,
};

std::uint16_t Checksum(std::string_view bytes) {
  std::uint16_t crc = 0;
  for (const unsigned char byte : bytes) {
    crc ^= byte;
    for (int bit = 0; bit < 8; ++bit) crc = (crc >> 1) ^ ((crc & 1) ? 0xA001 : 0);
  }
  return crc;
}

int Word(std::string_view bytes, std::size_t at) {
  return static_cast<unsigned char>(bytes[at]) | static_cast<unsigned char>(bytes[at + 1]) << 8;
}

void PutWord(std::string& bytes, int value) {
  bytes += static_cast<char>(value & 0xFF);
  bytes += static_cast<char>(value >> 8 & 0xFF);
}

/// Packs a stroke with six keys in each byte. The upper two bits are always set.
std::string Record(const StenoKeys& keys) {
  const auto& k = keys.bytes;
  const int packed[] = {(k[3] & 0x80 ? 0x20 : 0) | (k[0] >> 2 & 0x1F), (k[0] & 3) << 4 | k[1] >> 4,
                        (k[1] & 15) << 2 | k[2] >> 6, k[2] & 0x3F};
  std::string record;
  for (const int byte : packed) record += static_cast<char>(0xC0 | byte);
  return record;
}

/// A directory entry of 24 bytes: twelve for the name, then the size as a number of 512-byte blocks
/// and a remainder.
std::string Entry(const std::string& name, std::size_t size) {
  std::string entry = name;
  entry.resize(14, '\0');
  PutWord(entry, static_cast<int>(size % 512));
  PutWord(entry, static_cast<int>(size / 512));
  entry.resize(24, '\0');
  return entry;
}

}  // namespace

struct SerialWriterSimulator::Request {
  std::uint8_t sequence;
  int action;
  int p[5];
  std::string data;
};

SerialWriterSimulator::SerialWriterSimulator(std::filesystem::path port) : port_(std::move(port)) {
  PlugIn();
  thread_ = std::thread([this] { Run(); });
}

SerialWriterSimulator::~SerialWriterSimulator() {
  stop_ = true;
  thread_.join();
  ClosePort();
}

void SerialWriterSimulator::Press(const StenoKeys& keys) {
  const std::lock_guard lock(mutex_);
  realtime_ += Record(keys);
}

void SerialWriterSimulator::AddStoredFile(int number, const std::vector<StenoKeys>& strokes) {
  const std::lock_guard lock(mutex_);
  std::string& file = stored_[number];
  for (const StenoKeys& keys : strokes) file += Record(keys);
}

void SerialWriterSimulator::SetFaults(const LineFaults& faults) {
  const std::lock_guard lock(mutex_);
  faults_ = faults;
}

void SerialWriterSimulator::PlugIn() {
  const std::lock_guard lock(mutex_);
  if (line_.far_end >= 0) return;
  line_ = OpenPseudoTerminal();
  std::filesystem::remove(port_);
  std::filesystem::create_symlink(line_.name, port_);
}

void SerialWriterSimulator::Unplug() {
  const std::lock_guard lock(mutex_);
  ClosePort();
}

void SerialWriterSimulator::Restart() {
  const std::lock_guard lock(mutex_);
  realtime_.clear();
  open_file_ = nullptr;
}

void SerialWriterSimulator::ClosePort() {
  if (line_.far_end < 0) return;
  std::filesystem::remove(port_);
  line_.Close();
  received_.clear();
  delayed_.clear();
  open_file_ = &realtime_;
}

void SerialWriterSimulator::Run() {
  while (!stop_) {
    {
      const std::lock_guard lock(mutex_);
      SendDelayed();
      char bytes[512];
      const auto count = line_.far_end >= 0 ? read(line_.far_end, bytes, sizeof bytes) : -1;
      if (count > 0) {
        Receive({bytes, static_cast<std::size_t>(count)});
        continue;
      }
    }
    usleep(1000);
  }
}

void SerialWriterSimulator::Receive(std::string_view bytes) {
  if (std::chrono::steady_clock::now() < hears_from_) return;
  received_ += bytes;
  for (;;) {
    received_.erase(0, std::min(received_.find(kStart), received_.size()));
    if (received_.size() < kHeader) return;
    const std::size_t length = Word(received_, 2);
    const bool wakes = Word(received_, 4) == kWakeUp && Word(received_, 16) == 0x2222;
    const bool sound = Checksum(std::string_view(received_).substr(1, 15)) == Word(received_, 16);
    if (length < kHeader || length > 255 || !(wakes || sound)) {
      received_.erase(0, 1);
      continue;
    }
    if (received_.size() < length) return;

    Request request{static_cast<std::uint8_t>(received_[1]), Word(received_, 4), {}, {}};
    for (int i = 0; i < 5; ++i) request.p[i] = Word(received_, 6 + 2 * i);
    bool data_sound = true;
    if (length > kHeader + 2) {
      request.data = received_.substr(kHeader, length - kHeader - 2);
      data_sound = Checksum(request.data) == Word(received_, length - 2);
    }
    received_.erase(0, length);
    if (data_sound) Answer(request);
  }
}

void SerialWriterSimulator::Answer(const Request& request) {
  ++requests_;
  last_action_ = request.action;
  std::string data;
  switch (request.action) {
    case kListFiles:
      data = FileList(request.p[2] & 0xFF, request.p[1] == 1);
      break;
    case kOpenFile:
      open_file_ = &realtime_;
      if (request.data.starts_with("FILE.")) {
        const auto found = stored_.find(atoi(request.data.c_str() + 5));
        open_file_ = found == stored_.end() ? nullptr : &found->second;
      }
      break;
    case kReadStrokes:
      if (std::exchange(faults_.late_list, false)) {
        Send(kListFiles, 1, FileList(1, true));
        usleep(20'000);
      }
      data = Strokes(request.p[3] * 128 + request.p[4] / 4, request.p[2]);
      break;
    case kCloseFile:
      open_file_ = nullptr;
      break;
    default:
      break;
  }
  Send(request.action, request.sequence, data);
}

std::string SerialWriterSimulator::FileList(int first_entry, bool realtime) const {
  constexpr int kEntriesPerPage = 20;
  std::string list(32, '\0');  // the header, in which a real writer describes itself
  if (realtime) return realtime_.empty() ? "" : list + Entry("REALTIME.000", realtime_.size());
  int index = 0;
  for (const auto& [number, strokes] : stored_) {
    ++index;
    if (index < first_entry || index >= first_entry + kEntriesPerPage) continue;
    const std::string digits = std::to_string(1000 + number).substr(1);
    list += Entry("FILE." + digits, strokes.size());
  }
  return list;
}

std::string SerialWriterSimulator::Strokes(std::size_t first, std::size_t count) const {
  if (!open_file_ || first * 4 >= open_file_->size()) return {};
  return open_file_->substr(first * 4, count * 4);
}

void SerialWriterSimulator::Send(int action, std::uint8_t sequence, const std::string& data) {
  const std::size_t length = 14 + (data.empty() ? 0 : data.size() + 2);
  std::string reply{kStart, static_cast<char>(sequence)};
  PutWord(reply, static_cast<int>(length));
  PutWord(reply, action);
  PutWord(reply, 0);
  PutWord(reply, static_cast<int>(data.size()));
  PutWord(reply, 0);
  PutWord(reply, Checksum(std::string_view(reply).substr(1)));
  if (!data.empty()) {
    reply += data;
    PutWord(reply, Checksum(data));
  }

  ++replies_;
  hears_from_ =
      std::chrono::steady_clock::now() + (action == kWakeUp ? faults_.sleepy : faults_.deaf);
  const auto hit = [this](int every) { return every > 0 && replies_ % every == 0; };
  if (hit(faults_.silence)) return;
  if (hit(faults_.wrong_checksum)) reply.back() ^= 0x55;
  if (hit(faults_.cut_off)) reply.resize(reply.size() / 2);
  if (hit(faults_.noise)) reply.insert(0, "\x7F\x03\x80");
  delayed_.emplace_back(std::chrono::steady_clock::now() + faults_.delay, std::move(reply));
  SendDelayed();
}

void SerialWriterSimulator::SendDelayed() {
  if (delayed_.empty() || delayed_.front().first > std::chrono::steady_clock::now()) return;
  const std::string reply = std::move(delayed_.front().second);
  delayed_.pop_front();
  for (std::size_t sent = 0; sent < reply.size();) {
    const auto count = write(line_.far_end, reply.data() + sent, reply.size() - sent);
    if (count > 0) {
      sent += static_cast<std::size_t>(count);
    } else {
      pollfd line{line_.far_end, POLLOUT, 0};
      if (poll(&line, 1, 100) <= 0) return;
    }
  }
}

}  // namespace quorvex
