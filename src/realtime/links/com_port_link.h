#pragma once

#include <string>
#include <utility>

#include "realtime/links/output_link.h"
#include "writers/links/retry_timer.h"
#include "writers/links/serial_file.h"

namespace quorvex {

/// A receiver on a serial line. A port that is not there, or is pulled out, is tried again.
class ComPortLink : public OutputLink {
 public:
  explicit ComPortLink(const OutputSettings& settings);

  std::string receiver() const override { return name_; }
  void Pump(Time now) override;
  State state() const override { return connected_ ? State::kConnected : State::kConnecting; }
  std::string DescribeFailure() const override;
  bool TakesBytes() const override;
  bool Send(std::string_view bytes) override;
  std::size_t waiting() const override { return waiting_; }
  std::size_t CountUnconfirmed() const override { return waiting_ + undelivered_; }
  std::size_t TakeUndelivered() override { return std::exchange(undelivered_, 0); }
  bool CanAnswer() const override { return true; }
  std::string Receive() override { return port_.ReadAvailable(); }

 private:
  std::string name_;
  std::string port_settings_;
  CSerialFile port_;
  RetryTimer retry_;
  bool connected_ = false;
  std::size_t waiting_ = 0;
  std::size_t undelivered_ = 0;
};

}  // namespace quorvex
