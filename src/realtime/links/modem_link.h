#pragma once

#include <functional>
#include <string>
#include <utility>

#include "realtime/links/output_link.h"

namespace quorvex {

class CTapiDevice;

/// A receiver at the other end of a telephone call, which the user places. The call is hung up when
/// the last link to its modem goes.
class ModemLink : public OutputLink {
 public:
  /// `on_hang_up` is called when this link has ended a call.
  explicit ModemLink(int device_id, std::function<void()> on_hang_up = {});
  ~ModemLink() override;
  ModemLink(const ModemLink&) = delete;
  ModemLink& operator=(const ModemLink&) = delete;

  /// Whether any output sends through this modem, or waits for its call.
  static bool IsInUse(int device_id);
  /// Whether any output's modem has a call.
  static bool HasCarrier();

  std::string receiver() const override { return name_; }
  void Pump(Time now) override;
  State state() const override { return connected_ ? State::kConnected : State::kConnecting; }
  std::string DescribeFailure() const override;
  bool TakesBytes() const override;
  bool Send(std::string_view bytes) override;
  std::size_t waiting() const override { return waiting_; }
  std::size_t CountUnconfirmed() const override { return waiting_ + undelivered_; }
  bool TakesThemAlong() const override;
  std::size_t TakeUndelivered() override { return std::exchange(undelivered_, 0); }
  bool CanAnswer() const override { return true; }
  std::string Receive() override;

 private:
  CTapiDevice* Device() const;

  const int device_id_;
  const std::function<void()> on_hang_up_;
  const std::string name_;
  bool connected_ = false;
  std::size_t waiting_ = 0;
  std::size_t undelivered_ = 0;
};

/// "Modem on COM3"; "(invalid modem)" when this computer has none of that id.
std::string NameModem(int device_id);

}  // namespace quorvex
