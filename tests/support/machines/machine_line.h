#pragma once

#include <atomic>
#include <chrono>
#include <deque>
#include <filesystem>
#include <memory>
#include <mutex>
#include <optional>
#include <thread>

#include "support/machines/machine.h"
#include "support/pseudo_terminal.h"

namespace quorvex {

/// How badly the line behaves. Each number n means that every n-th frame is hit, and 0 means never.
struct FrameFaults {
  int noise = 0;    ///< stray bytes come before it
  int cut = 0;      ///< it ends in the middle
  int damaged = 0;  ///< a bit in it is wrong
  int lost = 0;
  int gap = 0;  ///< one of its bytes is missing, at the beginning or in the middle
  std::chrono::milliseconds delay{};  ///< of each frame
};

/// The cable between a simulated machine and the program. If it has a path, it's a serial port that
/// appears there. Without a path, `Write` and `Read` move its frames, as over USB.
class MachineLine {
 public:
  /// After `silence` without a byte the machine's `OnSilence` is called.
  MachineLine(std::unique_ptr<SimulatedMachine> machine, std::filesystem::path port,
              std::chrono::milliseconds silence = std::chrono::milliseconds(500));
  ~MachineLine();

  void Press(const StenoKeys& keys);
  bool IsLive();
  void SetFaults(const FrameFaults& faults);
  void Unplug();
  void PlugIn();
  bool IsPlugged();

  /// Returns false while the cable is unplugged.
  bool Write(std::string_view frame);
  /// The next frame: empty if the machine has nothing to say, and no value while the cable is
  /// unplugged.
  std::optional<std::string> Read();

 private:
  void Run();
  bool MoveBytes();
  void TakeFrames();

  std::mutex mutex_;
  const std::unique_ptr<SimulatedMachine> machine_;
  const std::filesystem::path port_;
  const std::chrono::milliseconds silence_;
  FrameFaults faults_;
  int frames_ = 0;
  struct Frame {
    std::string bytes;
    std::chrono::steady_clock::time_point due;
  };
  bool HasDueFrame() const;
  std::deque<Frame> outgoing_;
  bool plugged_ = false;
  PseudoTerminal line_;
  std::atomic<bool> stop_ = false;
  std::thread thread_;
};

/// The machine for a writer type of the settings, or null if no class plays this type.
std::unique_ptr<SimulatedMachine> MakeSimulatedMachine(int type);

}  // namespace quorvex
