#pragma once

#include <chrono>
#include <functional>
#include <string>
#include <string_view>

#include "writers/links/serial_file.h"

namespace quorvex {

/// A modem on a serial port, driven by AT commands. It places calls and answers none. No call here
/// waits: `Pump` moves a call on, and notices tell how it goes.
class CTapiDevice {
 public:
  enum class State { kIdle, kDialing, kConnected, kHangingUp };
  /// The id of a status text, and a detail that is 0 unless something failed.
  using Notify = std::function<void(int status, int detail)>;

  /// `line` is a port, "COM3", or a port with its settings, "COM3:38400,n,8,1".
  CTapiDevice(int id, std::string line, Notify notify)
      : id_(id), line_(std::move(line)), notify_(std::move(notify)) {}

  int id() const { return id_; }
  std::string name() const;
  /// The settings for its next call, the usual ones as long as it hasn't been set up.
  std::string PortSettings() const;
  /// Empty as long as it hasn't been set up.
  std::string GetDeviceConfigText() const;
  void SetDeviceConfigText(std::string line) { line_ = std::move(line); }

  // --- Calls

  /// `callee` is what the user knows the number as.
  void SetNumber(std::string_view number, std::string callee = {});
  const std::string& number() const { return number_; }
  const std::string& callee() const { return callee_; }
  /// Places a call, also while another one is being hung up. False when no call is placed.
  bool Dial();
  /// Ends the call. False when there is none. With `last_words`, what is sent in the next moments
  /// still goes.
  bool HangUp(bool last_words = false);
  void Pump();

  State state() const;
  /// Why the port didn't open or the modem wasn't of use, in the user's words.
  const std::string& failure() const { return failure_; }
  /// Whether a call has broken off since this was asked last.
  bool TakeLostCall();

  // --- The data of a call

  bool CarriesData() const { return step_ == Step::kConnected || step_ == Step::kLastWords; }
  bool Send(std::string_view bytes);
  std::string Receive();
  /// Bytes that have not left this computer yet; after a call, those that never did.
  std::size_t waiting() const { return waiting_; }

 private:
  using Time = std::chrono::steady_clock::time_point;
  enum class Step {
    kIdle,
    kSettingUp,
    kDialing,
    kConnected,
    kLastWords,
    kKeepingQuiet,  ///< the escape only counts between two silences
    kEscaping,      ///< from the data, or from dialling, back to commands
    kGoingOnHook,
  };

  void Enter(Step step, std::chrono::milliseconds limit, std::string_view command = {});
  void ReadResults();
  void OnResult(std::string_view result);
  void OnDialResult(std::string_view result);
  void OnTimeUp();
  void WatchCarrier();
  void EndCall(int status, int detail = 0);
  void BecomeIdle();

  const int id_;
  std::string line_;
  const Notify notify_;
  CSerialFile port_;
  std::string number_;
  std::string callee_;
  std::string failure_;
  Step step_ = Step::kIdle;
  Time due_;
  Time last_sent_;
  std::string heard_;     ///< a result that is still coming in; in a call, its last bytes
  std::string received_;  ///< of the call
  std::size_t waiting_ = 0;
  bool dials_next_ = false;
  bool has_lost_call_ = false;
};

/// What a modem can dial of a text: digits, "*", "#" and commas for pauses.
std::string DialableDigits(std::string_view text);

}  // namespace quorvex
