#pragma once

#include <string>
#include <utility>

#include "realtime/links/output_link.h"
#include "writers/links/tcp_link.h"

namespace quorvex {

/// What logs in to the receiver; empty unless the settings have a user name.
std::string LoginText(const OutputSettings& settings);

/// A receiver that listens at a TCP address. A login goes ahead of everything else, on every new
/// connection.
class TcpTextLink : public OutputLink {
 public:
  explicit TcpTextLink(const OutputSettings& settings);

  std::string receiver() const override;
  void Pump(Time now) override;
  State state() const override;
  std::string DescribeFailure() const override;
  bool TakesBytes() const override;
  bool Send(std::string_view bytes) override;
  void HoldNothingBack() override { holds_back_ = false; }
  std::size_t waiting() const override { return link_.waiting(); }
  bool HasDelivered() const override { return link_.waiting() == 0 && !link_.IsMute(); }
  std::size_t CountUnconfirmed() const override { return link_.unconfirmed() + undelivered_; }
  std::size_t TakeUndelivered() override { return std::exchange(undelivered_, 0); }
  std::string Receive() override { return std::exchange(received_, {}); }

 private:
  void OnDisconnected();

  std::string host_;
  int port_;
  std::string login_;
  bool holds_back_ = true;
  std::size_t undelivered_ = 0;
  std::string received_;
  TcpLink link_;  ///< the last member: it ends first, and calls the others until then
};

}  // namespace quorvex
