#include "support/machines/machine_line.h"

#include <unistd.h>

#include "support/machines/counting_machines.h"
#include "support/machines/storing_machines.h"
#include "support/machines/talking_machines.h"

namespace quorvex {

MachineLine::MachineLine(std::unique_ptr<SimulatedMachine> machine, std::filesystem::path port,
                         std::chrono::milliseconds silence)
    : machine_(std::move(machine)), port_(std::move(port)), silence_(silence) {
  PlugIn();
  if (!port_.empty()) thread_ = std::thread([this] { Run(); });
}

MachineLine::~MachineLine() {
  stop_ = true;
  if (thread_.joinable()) thread_.join();
  Unplug();
}

void MachineLine::Press(const StenoKeys& keys) {
  const std::lock_guard lock(mutex_);
  machine_->Press(keys);
  TakeFrames();
}

bool MachineLine::IsLive() {
  const std::lock_guard lock(mutex_);
  return machine_->IsLive();
}

void MachineLine::SetFaults(const FrameFaults& faults) {
  const std::lock_guard lock(mutex_);
  faults_ = faults;
}

void MachineLine::PlugIn() {
  const std::lock_guard lock(mutex_);
  if (std::exchange(plugged_, true) || port_.empty()) return;
  line_ = OpenPseudoTerminal();
  std::filesystem::create_symlink(line_.name, port_);
}

void MachineLine::Unplug() {
  const std::lock_guard lock(mutex_);
  outgoing_.clear();
  if (!std::exchange(plugged_, false) || port_.empty()) return;
  std::filesystem::remove(port_);
  line_.Close();
}

bool MachineLine::IsPlugged() {
  const std::lock_guard lock(mutex_);
  return plugged_;
}

bool MachineLine::Write(std::string_view frame) {
  const std::lock_guard lock(mutex_);
  if (plugged_) machine_->Hear(frame);
  TakeFrames();
  return plugged_;
}

std::optional<std::string> MachineLine::Read() {
  const std::lock_guard lock(mutex_);
  if (!plugged_) return {};
  if (!HasDueFrame()) return "";
  std::string frame = std::move(outgoing_.front().bytes);
  outgoing_.pop_front();
  return frame;
}

void MachineLine::TakeFrames() {
  for (std::string& frame : machine_->TakeFrames()) {
    ++frames_;
    const auto hit = [this](int every) { return every > 0 && frames_ % every == 0; };
    if (!plugged_ || hit(faults_.lost)) continue;
    if (hit(faults_.damaged)) frame.back() ^= 0x04;
    if (hit(faults_.cut)) frame.resize(frame.size() / 2);
    if (hit(faults_.gap)) frame.erase(frames_ / faults_.gap % 2 ? 2 : frame.size() / 2, 1);
    if (hit(faults_.noise)) frame.insert(0, machine_->Noise());
    outgoing_.push_back({std::move(frame), std::chrono::steady_clock::now() + faults_.delay});
  }
}

bool MachineLine::HasDueFrame() const {
  return !outgoing_.empty() && outgoing_.front().due <= std::chrono::steady_clock::now();
}

bool MachineLine::MoveBytes() {
  if (!plugged_) return false;
  char bytes[512];
  const auto heard = read(line_.far_end, bytes, sizeof bytes);
  if (heard > 0) machine_->Hear({bytes, static_cast<std::size_t>(heard)});
  TakeFrames();
  if (!HasDueFrame()) return heard > 0;
  std::string& frame = outgoing_.front().bytes;
  const auto sent = write(line_.far_end, frame.data(), frame.size());
  if (sent > 0) frame.erase(0, static_cast<std::size_t>(sent));
  if (frame.empty()) outgoing_.pop_front();
  return heard > 0 || sent > 0;
}

void MachineLine::Run() {
  auto last_byte = std::chrono::steady_clock::now();
  while (!stop_) {
    std::unique_lock lock(mutex_);
    const auto now = std::chrono::steady_clock::now();
    if (MoveBytes()) {
      last_byte = now;
      continue;
    }
    if (outgoing_.empty() && now - last_byte > silence_) {
      machine_->OnSilence();
      last_byte = now;
    }
    lock.unlock();
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
}

std::unique_ptr<SimulatedMachine> MakeSimulatedMachine(int type) {
  const auto is = [type](auto... types) { return ((type == types) || ...); };
  if (is(6)) return std::make_unique<FirstStenoramMachine>();
  if (is(7, 8, 9, 10, 11)) return std::make_unique<StenoramMachine>(type == 8);
  if (is(12, 29)) return std::make_unique<FlashMachine>();
  if (is(14, 20, 42)) return std::make_unique<TranscriptorMachine>();
  if (is(15, 16, 17, 18)) return std::make_unique<MeritwriterMachine>();
  if (is(19)) return std::make_unique<CassetteMachine>();
  if (is(21)) return std::make_unique<EzMachine>();
  if (is(22)) return std::make_unique<Base6Machine>();
  if (is(23)) return std::make_unique<AccuwriterMachine>();
  if (is(24)) return std::make_unique<PalantypeMachine>();
  if (is(28)) return std::make_unique<FoniksMachine>();
  if (is(30, 32, 41)) return std::make_unique<UsbStenographMachine>();
  if (is(33, 43)) return std::make_unique<GeminiMachine>();
  if (is(34, 44)) return std::make_unique<PassportMachine>();
  if (is(36)) return std::make_unique<GrandjeanMachine>();
  if (is(38)) return std::make_unique<PalanScribeMachine>();
  return nullptr;
}

}  // namespace quorvex
