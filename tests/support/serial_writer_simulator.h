#pragma once

#include <atomic>
#include <chrono>
#include <cstdint>
#include <deque>
#include <filesystem>
#include <map>
#include <mutex>
#include <string>
#include <thread>
#include <utility>
#include <vector>

#include "core/steno/steno.h"
#include "support/pseudo_terminal.h"

namespace quorvex {

/// How badly the line behaves. Each number n means that every n-th reply is hit, and 0 means never.
struct LineFaults {
  int wrong_checksum = 0;
  int silence = 0;  ///< the writer doesn't answer
  int noise = 0;    ///< stray bytes come before the reply
  int cut_off = 0;  ///< the reply ends in the middle
  /// When strokes are asked for, the list of files is sent again first, as if it had been requested
  /// twice.
  bool late_list = false;
  /// The machine doesn't hear requests that come this soon after an answer.
  std::chrono::milliseconds deaf{};
  std::chrono::milliseconds sleepy{};
  std::chrono::milliseconds delay{};  ///< of each reply
};

/// Plays a steno machine at the other end of a serial line. It keeps strokes in its realtime file
/// and in numbered files, and answers requests for them. The line is a pseudo-terminal that appears
/// under a path of the test's choice, and again after the cable was pulled out and put back.
class SerialWriterSimulator {
 public:
  explicit SerialWriterSimulator(std::filesystem::path port);
  ~SerialWriterSimulator();
  SerialWriterSimulator(const SerialWriterSimulator&) = delete;
  SerialWriterSimulator& operator=(const SerialWriterSimulator&) = delete;

  /// Writes a stroke, as the reporter does.
  void Press(const StenoKeys& keys);
  void AddStoredFile(int number, const std::vector<StenoKeys>& strokes);

  void SetFaults(const LineFaults& faults);
  void Unplug();
  void PlugIn();
  /// Switches the machine off and on. It begins a new realtime file, which the program must open
  /// again.
  void Restart();

  int requests() const { return requests_; }
  /// The last action that was requested; 0x19 ends realtime.
  int last_action() const { return last_action_; }

 private:
  struct Request;

  void Run();
  void Receive(std::string_view bytes);
  void Answer(const Request& request);
  std::string FileList(int first_entry, bool realtime) const;
  std::string Strokes(std::size_t first, std::size_t count) const;
  void Send(int action, std::uint8_t sequence, const std::string& data);
  void SendDelayed();
  void ClosePort();

  const std::filesystem::path port_;
  std::mutex mutex_;
  std::string realtime_;  ///< four bytes for each stroke
  std::map<int, std::string> stored_;
  const std::string* open_file_ = nullptr;
  std::string received_;
  LineFaults faults_;
  int replies_ = 0;
  std::chrono::steady_clock::time_point hears_from_;
  std::deque<std::pair<std::chrono::steady_clock::time_point, std::string>> delayed_;
  PseudoTerminal line_;
  std::atomic<int> requests_{0};
  std::atomic<int> last_action_{0};
  std::atomic<bool> stop_{false};
  std::thread thread_;
};

}  // namespace quorvex
