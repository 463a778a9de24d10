#include "writers/modem/tapi_device.h"

#include <algorithm>
#include <cerrno>
#include <utility>

#include "core/log.h"
#include "core/time/clock.h"
#include "string_ids/writers.h"

namespace quorvex {
namespace {

using namespace std::chrono_literals;

constexpr char kUsualSettings[] = ":38400,n,8,1";
/// Results in words and without echo, a true carrier signal, on hook when the port is closed, and
/// never pick up.
constexpr std::string_view kSetUp = "ATE0V1Q0X4&C1&D2S0=0\r";
constexpr std::string_view kOnHook = "ATH\r";
constexpr std::string_view kCarrierLost = "\r\nNO CARRIER\r";

constexpr auto kAnswerLimit = 3s;
constexpr auto kDialLimit = 120s;
constexpr auto kCarrierDelay = 1s;  ///< the signal may follow the word
constexpr auto kGuardTime = 1100ms;
constexpr auto kLastWordsLimit = 3s;
constexpr std::size_t kLongestResult = 128;
constexpr std::size_t kMostReceived = 4096;

// Details of notices.
constexpr int kLineInUse = 2;
constexpr int kLineNotOpened = 6;
constexpr int kSilentModem = 7;
constexpr int kOutOfService = 8;
constexpr int kRefused = 9;

/// The results that end a call before it has begun.
constexpr struct {
  std::string_view result;
  int status;
  int detail = 0;
} kFailedCalls[] = {
    {"BUSY", str::kModemBusy},
    {"NO DIAL", str::kModemDisconnectNoDialTone},
    {"NO ANSWER", str::kModemDisconnectNoAnswer},
    {"NO CARRIER", str::kModemDisconnectUnavailable},
    {"VOICE", str::kModemDisconnectIncompatible},
    {"FAX", str::kModemDisconnectIncompatible},
    {"LINE IN USE", str::kModemDisconnectPhonePickedUp},
    {"DELAYED", str::kModemDisconnectCongestion},
    {"BLACKLISTED", str::kModemDisconnectBadAddress},
    {"ERROR", str::kModemError, kRefused},
};

}  // namespace

std::string DialableDigits(std::string_view text) {
  constexpr std::string_view kDialable = "0123456789*#,";
  std::string digits(text);
  std::erase_if(digits, [&](char c) { return kDialable.find(c) == kDialable.npos; });
  return digits;
}

std::string CTapiDevice::name() const { return "Modem on " + ParseSerialSettings(line_).port; }

std::string CTapiDevice::GetDeviceConfigText() const {
  return line_.find(':') == line_.npos ? std::string() : line_;
}

std::string CTapiDevice::PortSettings() const {
  return GetDeviceConfigText().empty() ? line_ + kUsualSettings : line_;
}

CTapiDevice::State CTapiDevice::state() const {
  if (step_ == Step::kIdle) return State::kIdle;
  if (step_ == Step::kConnected) return State::kConnected;
  const bool dials = step_ == Step::kSettingUp || step_ == Step::kDialing || dials_next_;
  return dials ? State::kDialing : State::kHangingUp;
}

bool CTapiDevice::TakeLostCall() { return std::exchange(has_lost_call_, false); }

// --- Calls

void CTapiDevice::SetNumber(std::string_view number, std::string callee) {
  number_ = DialableDigits(number);
  callee_ = std::move(callee);
}

bool CTapiDevice::Dial() {
  if (number_.empty()) return false;
  if (state() == State::kHangingUp) return dials_next_ = true;
  if (step_ != Step::kIdle) return false;
  failure_.clear();
  if (!port_.Open(PortSettings())) {
    failure_ = port_.DescribeLastError();
    const bool is_in_use = port_.last_error() == EBUSY || port_.last_error() == EWOULDBLOCK;
    is_in_use ? notify_(str::kModemBusy, kLineInUse) : notify_(str::kModemError, kLineNotOpened);
    return false;
  }
  port_.RaiseRts();
  Enter(Step::kSettingUp, kAnswerLimit, kSetUp);
  return true;
}

bool CTapiDevice::HangUp(bool last_words) {
  const bool was_to_dial = std::exchange(dials_next_, false);
  if (state() == State::kIdle || state() == State::kHangingUp) return was_to_dial;
  notify_(str::kModemStoppingCall, 0);
  if (step_ != Step::kConnected) {
    Enter(Step::kEscaping, kGuardTime, "\r");  // any character ends the dialling
  } else if (last_words) {
    last_sent_ = Clock::Get().Steady();
    Enter(Step::kLastWords, kLastWordsLimit);
  } else {
    Enter(Step::kKeepingQuiet, kGuardTime);
  }
  return true;
}

void CTapiDevice::Enter(Step step, std::chrono::milliseconds limit, std::string_view command) {
  step_ = step;
  due_ = Clock::Get().Steady() + limit;
  heard_.clear();
  if (!command.empty()) port_.WriteString(command);
}

/// Hangs up when a call has ended, since the modem listens to commands again by itself.
void CTapiDevice::EndCall(int status, int detail) {
  notify_(status, detail);
  notify_(str::kModemStoppingCall, 0);
  Enter(Step::kGoingOnHook, kGuardTime, kOnHook);
}

void CTapiDevice::BecomeIdle() {
  port_.Close();
  step_ = Step::kIdle;
  notify_(str::kModemIdle, 0);
  if (std::exchange(dials_next_, false)) Dial();
}

void CTapiDevice::Pump() {
  if (step_ == Step::kIdle) return;
  CarriesData() ? WatchCarrier() : ReadResults();
  if (step_ == Step::kIdle) return;
  const Time now = Clock::Get().Steady();
  if (!port_.IsAlive()) {
    has_lost_call_ |= step_ == Step::kConnected;
    failure_ = "the modem was unplugged";
    notify_(str::kModemError, kOutOfService);
    notify_(str::kModemLineClosed, 0);
    BecomeIdle();
  } else if (step_ == Step::kLastWords && waiting_ == 0 && now - last_sent_ > kGuardTime) {
    Enter(Step::kKeepingQuiet, 0ms);
  } else if (now >= due_) {
    OnTimeUp();
  }
}

void CTapiDevice::OnTimeUp() {
  switch (step_) {
    case Step::kSettingUp:
      failure_ = "the modem doesn't answer";
      notify_(str::kModemError, kSilentModem);
      return BecomeIdle();
    case Step::kDialing:
      notify_(str::kModemDisconnectNoAnswer, 0);
      HangUp();
      return;
    case Step::kLastWords:
      return Enter(Step::kKeepingQuiet, kGuardTime);
    case Step::kKeepingQuiet:
      return Enter(Step::kEscaping, 2 * kGuardTime, "+++");
    case Step::kEscaping:
      return Enter(Step::kGoingOnHook, kGuardTime, kOnHook);
    case Step::kGoingOnHook:
      return BecomeIdle();
    default:
      return;
  }
}

// --- What the modem says

/// Reads what the modem says, one byte at a time: what follows "CONNECT" belongs to the call.
void CTapiDevice::ReadResults() {
  for (char byte; !CarriesData() && port_.BytesAvailable() && port_.Read(&byte, 1) == 1;) {
    if (byte == '\r') {
      OnResult(std::exchange(heard_, {}));
    } else if (byte != '\n' && heard_.size() < kLongestResult) {
      heard_ += byte;
    }
  }
}

void CTapiDevice::OnResult(std::string_view result) {
  if (step_ == Step::kDialing) return OnDialResult(result);
  if (result == "RING") return notify_(str::kModemRinging, 0);
  // Old modems don't know all of the set-up, and dial all the same.
  if (result != "OK" && result != "ERROR" && result != "NO CARRIER") return;
  if (step_ == Step::kSettingUp) {
    notify_(str::kModemLineReply, 0);
    notify_(str::kModemDialing, 0);
    Enter(Step::kDialing, kDialLimit, "ATD" + number_ + "\r");
  } else if (step_ != Step::kKeepingQuiet) {
    OnTimeUp();
  }
}

void CTapiDevice::OnDialResult(std::string_view result) {
  if (result.starts_with("CONNECT")) {
    Enter(Step::kConnected, kCarrierDelay);
    received_.clear();
    waiting_ = 0;
    notify_(str::kModemConnected, 0);
    return notify_(str::kModemLineConnected, 0);
  }
  if (result == "RING") return notify_(str::kModemRinging, 0);
  if (result == "RINGING") return notify_(str::kModemCallProceeding, 0);
  for (const auto& failed : kFailedCalls) {
    if (result.starts_with(failed.result)) return EndCall(failed.status, failed.detail);
  }
}

/// Takes what a call brings, and notices when it has broken off. Not every cable has a wire for the
/// carrier, so the modem's word for its loss counts too.
void CTapiDevice::WatchCarrier() {
  const std::string bytes = port_.ReadAvailable();
  if (!port_.IsAlive()) return;
  waiting_ = port_.GetOutputQueueCount();
  if (received_.size() < kMostReceived) received_ += bytes;
  heard_ += bytes;
  const bool is_lost = heard_.find(kCarrierLost) != heard_.npos ||
                       (Clock::Get().Steady() >= due_ && !port_.IsCarrierDetected());
  heard_.erase(0, heard_.size() - std::min(heard_.size(), kCarrierLost.size()));
  if (!is_lost) return;
  WriteLog(name() + ": the carrier is lost");
  has_lost_call_ = step_ == Step::kConnected;
  // The modem would take what is left of the text for commands.
  if (waiting_ > 0) port_.OpenPort();
  EndCall(str::kModemDisconnected);
}

// --- The data of a call

bool CTapiDevice::Send(std::string_view bytes) {
  // The call may have broken off while the computer slept, and then the modem expects commands.
  if (CarriesData()) WatchCarrier();
  if (!CarriesData() || port_.WriteString(bytes) != bytes.size()) return false;
  waiting_ += bytes.size();
  last_sent_ = Clock::Get().Steady();
  return true;
}

std::string CTapiDevice::Receive() { return std::exchange(received_, {}); }

}  // namespace quorvex
